/**
 * The hash of the HTML viewer's own script (`html-preview-bridge.js`). The preview frame inherits the page's
 * content policy, so both that policy and the frame's own allow the script by this value.
 */
export const HTML_BRIDGE_HASH = 'sha256-YRM6OcpwJglr7Oxtu7CaBBbLs11QgJTgvi9Yw2bW7Xk=';
