const images = import.meta.glob<string>('./agents/*.svg', {
  eager: true,
  query: '?inline',
  import: 'default',
});

const own = new Map(
  Object.entries(images).map(([path, image]) => [path.slice('./agents/'.length, -'.svg'.length), image]),
);

const SAME_MARK = { 'dsh-desktop': 'dsh', 'mosk-cli': 'mosk', 'mosk-cn': 'mosk' };

/** The image source of each agent's logo, by agent id. */
export const AgentIconMap: ReadonlyMap<string, string> = new Map([
  ...own,
  ...Object.entries(SAME_MARK).map(([id, other]): [string, string] => [id, own.get(other)!]),
]);

/** These logos are black, and are inverted in the dark theme. */
export const MonochromeAgentIcons: ReadonlySet<string> = new Set([
  'copilot',
  'cursor',
  'dsh',
  'dsh-desktop',
  'hermes',
  'kimicode',
  'mosk',
  'mosk-cli',
  'mosk-cn',
  'opencode',
  'pi',
  'qoder',
  'zcode',
]);
