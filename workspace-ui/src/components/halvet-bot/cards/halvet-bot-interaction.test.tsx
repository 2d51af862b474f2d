/*
 * Tests the answer rules directly and the cards through a rendered `HalvetBotInteraction`. `show`
 * renders a request and returns the mock that records the submitted answers, and the small helpers
 * below it act as the user. Buttons and radios are found by their Chinese labels, so a changed
 * default text breaks these tests too.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { validateInteractionAnswer } from './form/answer-rules';
import { HalvetBotInteraction } from './halvet-bot-interaction';
import type { InteractionProps } from './interaction-props';
import type {
  InteractionRequest,
  QuestionAnswer,
  QuestionRequest,
  ScheduleValue,
} from './interaction-request';

const CHOICE = { kind: 'choice', options: [{ label: 'Wiki', value: 'wiki' }] } as const;
const TEXT = { kind: 'text', multiline: false } as const;
const SCHEDULE = { kind: 'schedule', initialValue: { mode: 'daily', time: '08:30' } } as const;

function show(request: InteractionRequest, props: Partial<InteractionProps> = {}) {
  // The wrapper in the JSX passes on the answer alone. Without it, each recorded call would also
  // hold the options with the abort signal, and the exact comparisons of calls would fail.
  const onSubmit = vi.fn();
  renderInProvider(
    <HalvetBotInteraction request={request} onSubmit={(answer) => onSubmit(answer)} {...props} />,
  );
  return onSubmit;
}

/**
 * The async `act` lets pending promises settle. A submission awaits the field validators before it
 * calls `onSubmit`, so a synchronous click would be checked too early.
 */
const press = (name: string, role = 'button') =>
  act(async () => void fireEvent.click(screen.getByRole(role, { name })));
/**
 * Finds exactly one text box or throws. Steps that are mounted but hidden don't count, since role
 * queries skip inaccessible elements.
 */
const input = () => screen.getByRole<HTMLInputElement>('textbox');
const type = (value: string) => fireEvent.change(input(), { target: { value } });
/**
 * Submits the form itself, not through the button, so the card's own guards are tested and not the
 * button's loading state.
 */
const submitForm = () => act(async () => void fireEvent.submit(document.forms[0]!));

// `mine` is no option of the choice, so it passes only with custom input. The repair accepts the
// option's `id`.
test.each<[QuestionRequest, string | ScheduleValue, string | undefined]>([
  [CHOICE, 'mine', 'required'],
  [{ ...CHOICE, allowCustomInput: true }, 'mine', undefined],
  [{ ...CHOICE, allowCustomInput: true }, ' ', 'required'],
  [{ kind: 'repair', options: [{ label: 'A', id: 'a', value: 'v' }] }, 'a', undefined],
  [TEXT, ' ', 'required'],
  [{ ...TEXT, required: false }, '', undefined],
  [SCHEDULE, { mode: 'daily', time: '7:05' }, 'timeInvalid'],
  [SCHEDULE, { mode: 'weekly', time: '07:05' }, 'weekdayRequired'],
])('%j answered with %j', (request, value, code) => {
  expect(validateInteractionAnswer(request, { kind: request.kind, value } as QuestionAnswer)).toBe(code);
});

test('a custom text comes back after an option was chosen in between', async () => {
  const onSubmit = show({ ...CHOICE, allowCustomInput: true });
  await press('其他', 'radio');
  type('mine');
  await press('Wiki', 'radio');
  await press('其他', 'radio');
  await press('提交');
  expect(onSubmit).toHaveBeenCalledWith({ kind: 'choice', value: 'mine' });
});

test('a schedule keeps its time across modes, and submits only what its mode uses', async () => {
  const onSubmit = show(SCHEDULE);
  // The card starts at daily 08:30. `none` drops the time from the answer, weekly brings it back
  // with weekday 1, and daily drops the weekday again.
  for (const mode of ['不更新', '每周', '每日']) {
    await press(mode, 'radio');
    await press('提交');
  }
  // The strict comparison also fails on a key that is present but undefined.
  expect(onSubmit.mock.calls.map(([answer]) => answer.value)).toStrictEqual([
    { mode: 'none' },
    { mode: 'weekly', time: '08:30', weekday: 1 },
    { mode: 'daily', time: '08:30' },
  ]);
});

test('nothing is submitted during a composition, twice, or after a validator has refused', async () => {
  // Holds the resolver of each validator call, so the test decides when the validator answers.
  const answers: ((error: string) => void)[] = [];
  const validate = vi.fn(() => new Promise<string>((resolve) => answers.push(resolve)));
  const onSubmit = show({ ...TEXT, initialValue: 'x' }, { fields: { value: { validate } } });
  fireEvent.compositionStart(input());
  await submitForm();
  expect(validate).not.toHaveBeenCalled();

  fireEvent.compositionEnd(input());
  await submitForm();
  // Arrives while the validator of the first submission is still pending, and must not start
  // another.
  await submitForm();
  await act(async () => answers[0]?.('Taken'));
  expect(screen.getByRole('alert').textContent).toBe('Taken');
  // The field was disabled during the check, so it can have the focus only if the form gave it
  // back afterwards.
  expect(document.activeElement).toBe(input());
  expect([validate.mock.calls.length, onSubmit.mock.calls.length]).toEqual([1, 0]);
});

test('steps keep their input when going back, start afresh after a cancel, and submit together', async () => {
  const onSubmit = show(
    { kind: 'steps', steps: [TEXT, { ...CHOICE, initialValue: 'wiki' }] },
    { onCancel() {} },
  );
  type('dropped');
  await press('下一步');
  await press('上一步');
  expect(input().value).toBe('dropped');
  await press('下一步');
  await press('取消');
  expect(input().value).toBe('');

  type('kept');
  await press('下一步');
  await press('提交');
  // The choice was never clicked: its `initialValue` counts as the answer.
  const value = [
    { kind: 'text', value: 'kept' },
    { kind: 'choice', value: 'wiki' },
  ];
  expect(onSubmit.mock.calls).toEqual([[{ kind: 'steps', value }]]);
});

test('a directory created from a target card is chosen, without submitting the card', async () => {
  const uri = 'halvet://resources/a';
  const createDirectory = vi.fn(async (parent: string, name: string) => `${parent}/${name}`);
  const permission = { uri, checking: false, info: { canWrite: true } };
  const onSubmit = show({
    kind: 'target',
    initialUri: uri,
    directoryPicker: { rows: [], permission, operations: { createDirectory } },
  });
  await press('输出目录');
  await press('新建子目录');
  // A name that would lead out of the parent directory must be refused before the operation runs.
  type('../up');
  await press('创建并选择');
  expect(createDirectory).not.toHaveBeenCalled();

  type('out');
  await press('创建并选择');
  expect(onSubmit).not.toHaveBeenCalled();
  await press('提交');
  // The chosen address is what `createDirectory` returned, here the parent with `/out` added.
  expect(onSubmit).toHaveBeenCalledWith({ kind: 'target', value: `${uri}/out` });
});
