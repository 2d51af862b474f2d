/** Hands things over to the system's own programs. */
export class SystemExternalService {
  /** Opens an address with the program that the system has for it. */
  async openUrl(_url: string): Promise<void> {
    throw new Error('not ready');
  }

  showItemInFolder(_path: string): void {}
}
