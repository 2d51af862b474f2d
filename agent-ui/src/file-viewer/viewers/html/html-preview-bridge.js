// Runs inside the sandboxed preview frame: reports selections to the viewer and paints its annotations.
// The content policy allows exactly this text. After any change, update HTML_BRIDGE_HASH.
(() => {
  /** @typedef {import('../../annotations/text-anchor').TextAnchor} TextAnchor */

  const script = /** @type {HTMLScriptElement} */ (document.currentScript);
  const { channel, token, selection: reportsSelection, fallbackColor } = script.dataset;
  const { body } = document;
  const CONTEXT_LENGTH = 32;
  // The settings have been read by now. Left in place, the script's own text would count in
  // `body.textContent`, from which offsets and contexts are taken.
  script.remove();

  /** @param {object} message */
  function post(message) {
    // Channel and token come after the spread, so no field of the message can replace them.
    parent.postMessage({ ...message, channel, token }, '*');
  }

  /** @param {Node} root @param {number} start @param {number} end */
  function rangeIn(root, start, end) {
    // Walks the text nodes with a running offset. In the nodes `Hello` and ` world`, 3 to 8 starts
    // at 3 in the first and ends at 3 in the second. An empty span, a negative start or an end
    // past the text gives undefined.
    const range = document.createRange();
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    let offset = 0;
    while (start >= 0 && end > start && walker.nextNode()) {
      const node = /** @type {Text} */ (walker.currentNode);
      const nodeEnd = offset + node.length;
      // On the border of two nodes, a start goes to the later node and an end to the earlier one.
      if (start >= offset && start < nodeEnd) range.setStart(node, start - offset);
      if (end <= nodeEnd) {
        range.setEnd(node, end - offset);
        return range;
      }
      offset = nodeEnd;
    }
    return undefined;
  }

  /** @param {Element} element @returns {string} */
  function pathOf(element) {
    // Climbs to the body and counts siblings of the same tag from 1: the second `p` in the first
    // `div` is `./div[1]/p[2]`. The dot is the body, from which `resolveByPath` evaluates the
    // path.
    const { parentElement, tagName } = element;
    if (element === body || !parentElement) return '.';
    const position =
      [...parentElement.children].filter((child) => child.tagName === tagName).indexOf(element) + 1;
    return `${pathOf(parentElement)}/${tagName.toLowerCase()}[${position}]`;
  }

  /** @param {TextAnchor} anchor */
  function resolveByPath({ xpath, startOffset, endOffset }) {
    // A malformed path makes `evaluate` throw; returning undefined lets `paint` try the context
    // instead.
    try {
      const holder = document.evaluate(
        xpath,
        body,
        null,
        XPathResult.FIRST_ORDERED_NODE_TYPE,
      ).singleNodeValue;
      return holder ? rangeIn(holder, startOffset, endOffset) : undefined;
    } catch {
      return undefined;
    }
  }

  /** @param {TextAnchor} anchor */
  function resolveByContext({ startOffset, endOffset, contextBefore = '', contextAfter = '' }) {
    // `indexOf` finds an empty string anywhere, so an empty context has to count as not found.
    const find = (/** @type {string} */ context, from = 0) =>
      context ? body.textContent.indexOf(context, from) : -1;
    const before = find(contextBefore);
    const after = find(contextAfter);
    if (before < 0 && after < 0) return undefined;
    const length = Math.max(1, endOffset - startOffset);
    // The text starts where the context before it ends. With only the context after it, the start
    // is counted back: found at 40 with length 10, it gives 30.
    const start = before >= 0 ? before + contextBefore.length : Math.max(0, after - length);
    // Searching from `start` passes over earlier copies of the context. If none follows, the
    // anchor's length sets the end.
    const end = find(contextAfter, start);
    return rangeIn(body, start, end < 0 ? start + length : end);
  }

  /** @param {{ anchor?: TextAnchor, color: string }[]} annotations */
  function paint(annotations) {
    // Each message carries the full set, so highlights of removed annotations must go first.
    CSS.highlights.clear();
    const rules = annotations.flatMap(({ anchor, color }, index) => {
      const range = anchor && (resolveByPath(anchor) ?? resolveByContext(anchor));
      if (!range) return [];
      const name = `agentic-file-viewer-html-annotation-${index}`;
      // The color becomes part of a style rule, so one that could end the rule early, or is no
      // color, gives way to the fallback.
      const fill = !/[;{}]/.test(color) && CSS.supports('color', color) ? color : fallbackColor;
      CSS.highlights.set(name, new Highlight(range));
      return `::highlight(${name}) { background-color: ${fill}; color: inherit; }`;
    });
    document.getElementById('agentic-file-viewer-bridge-style')?.replaceChildren(rules.join('\n'));
  }

  /** FNV-1a over the rendered text, by which the host can tell that the page has changed. */
  function contentHash() {
    // biome-ignore lint/performance/useDomNodeTextContent: style sheets and hidden text must not count
    const text = body.innerText;
    let hash = 2166136261;
    for (let index = 0; index < text.length; index++)
      hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
    // `Math.imul` returns a signed number; `>>> 0` removes the sign, so -1 becomes `ffffffff` and
    // the result has eight digits.
    return (hash >>> 0).toString(16).padStart(8, '0');
  }

  /** @param {Node} root @param {Range} range */
  function startIn(root, range) {
    const before = document.createRange();
    before.setStart(root, 0);
    before.setEnd(range.startContainer, range.startOffset);
    return before.toString().length;
  }

  function reportSelection() {
    const selection = getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    // A message without a payload tells the viewer that nothing is selected.
    if (!range || range.collapsed) return post({ type: 'selection' });
    const ancestor = range.commonAncestorContainer;
    const holder = ancestor instanceof Element ? ancestor : ancestor.parentElement;
    if (!holder || !body.contains(holder)) return;

    const text = range.toString();
    // Offsets within the holder go with its path, while those within the body, below, serve to cut
    // out the contexts.
    const startOffset = startIn(holder, range);
    const start = startIn(body, range);
    const end = start + text.length;
    const payload = {
      contentHash: contentHash(),
      contextAfter: body.textContent.slice(end, end + CONTEXT_LENGTH),
      contextBefore: body.textContent.slice(Math.max(0, start - CONTEXT_LENGTH), start),
      endOffset: startOffset + text.length,
      node: {
        id: holder.id || undefined,
        tagName: holder.tagName.toLowerCase(),
        text: holder.textContent.slice(0, 160),
      },
      rects: [...range.getClientRects()].map(({ height, width, x, y }) => ({ height, width, x, y })),
      startOffset,
      text,
      xpath: pathOf(holder),
    };
    post({ type: 'selection', payload });
  }

  if (reportsSelection === 'true') document.addEventListener('selectionchange', reportSelection);
  addEventListener('message', ({ source, data }) => {
    const isFromViewer = source === parent && data?.channel === channel && data.token === token;
    if (isFromViewer && data.type === 'annotations:set' && Array.isArray(data.annotations))
      paint(data.annotations);
  });
  // Sent once the listener is in place, because the viewer answers with the annotations.
  post({ type: 'ready' });
})();
