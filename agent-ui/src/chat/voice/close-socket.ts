/**
 * Closes a socket, and waits for one that is still connecting. Closing that one at once would make the
 * browser log its address, which holds the key.
 */
export function closeSocket(socket: WebSocket | undefined, reason?: string): void {
  if (socket?.readyState === WebSocket.CONNECTING) socket.onopen = () => socket.close(1000, reason);
  else socket?.close(1000, reason);
}
