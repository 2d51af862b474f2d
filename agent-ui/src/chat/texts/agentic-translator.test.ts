/*
 * Checks the translator's order of lookup and its interpolation: an override wins, the default
 * catalog comes next, and a key that leads to no text is returned as it is.
 */
import { expect, test } from 'vitest';
import { createAgenticTranslator } from './agentic-translator';

const t = createAgenticTranslator({ activityTimeline: { status: { queued: 'Queued' } } });

// A missing variable leaves its placeholder standing, while null gives an empty string.
test.each([
  ['activityTimeline.status.queued', undefined, 'Queued'],
  ['activityTimeline.commandGroup.running', { count: 3 }, '正在运行 3 条命令'],
  ['activityTimeline.actionLabel.read', { name: null }, 'read '],
  ['activityTimeline.mcpToolCall.called', { server: 'fs' }, '已调用 fs.{tool}'],
  ['activityTimeline.mcpToolCall.called', { server: '{tool}$&', tool: 'x' }, '已调用 {tool}$&.x'],
  ['activityTimeline.status', undefined, 'activityTimeline.status'],
  ['constructor.name', undefined, 'constructor.name'],
])('%s with %j', (key, variables, text) => expect(t(key, variables)).toBe(text));
