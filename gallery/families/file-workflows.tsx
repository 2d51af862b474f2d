/*
 * Runs whole file workflows against a sample server: a browser with access control, the picker
 * dialog in three modes, and an experience dashboard. Every example sits inside a
 * `SampleServerProvider`. The dashboard also takes a data source object, whose functions answer at
 * once with fixed values.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { ContextTreePickerDialog } from '@workspace-ui/components/context-picker/compile/context-tree-picker-dialog';
import type { PickerMode } from '@workspace-ui/components/context-picker/compile/picker-rows-for-mode';
import type { ContextReference } from '@workspace-ui/components/context-picker/context-reference';
import ExperienceDashboardContainer from '@workspace-ui/modules/file-browser/dashboards/experience/experience-dashboard-container';
import { FileBrowser } from '@workspace-ui/modules/file-browser/file-browser';
import type { ExperienceDataSource } from '@workspace-ui/server/experience-records';
import { useState } from 'react';
import type { Family } from '../family';
import { SampleServerProvider } from '../sample-server-provider';

const FRAME = { width: '100%', height: 560, background: 'var(--kx-ui-color-surface)' };

/**
 * The initial directory lies directly beneath the expanded one, so its row belongs to the part of
 * the tree that is open from the start.
 */
function AccessControl() {
  return (
    <SampleServerProvider accountId="default">
      <FileBrowser
        acl
        defaultUri="halvet://resources/handbook"
        defaultExpandedUri="halvet://resources"
        style={FRAME}
      />
    </SampleServerProvider>
  );
}

/**
 * `initial` only seeds the state on the first render; a later change of the prop is ignored. From
 * then on `chosen` holds the last confirmed references.
 */
function Picker({ mode, initial }: { mode: PickerMode; initial: ContextReference[] }) {
  const [open, setOpen] = useState(false);
  const [chosen, setChosen] = useState(initial);
  // Confirming replaces the whole choice, then closes the dialog. Cancelling only closes it, so
  // the earlier choice stays.
  const confirm = (items: ContextReference[]) => {
    setChosen(items);
    setOpen(false);
  };
  // The dialog gets `chosen` and not the prop, so opening it again starts from what was confirmed
  // last.
  return (
    <p>
      <Button onClick={() => setOpen(true)}>{mode}</Button>{' '}
      <output>{chosen.map(({ uri }) => uri).join(', ')}</output>
      <ContextTreePickerDialog
        mode={mode}
        open={open}
        initial={chosen}
        onConfirm={confirm}
        onCancel={() => setOpen(false)}
      />
    </p>
  );
}

/**
 * Each picker keeps its own state, so a choice in one mode doesn't touch the others. Only the
 * first begins with a reference.
 */
function Pickers() {
  return (
    <SampleServerProvider>
      <div>
        <Picker mode="source" initial={[{ uri: 'halvet://resources/payments-api/src', type: 'directory' }]} />
        <Picker mode="target" initial={[]} />
        <Picker mode="skill" initial={[]} />
      </div>
    </SampleServerProvider>
  );
}

// The figures, the test tab and the trajectory details exist only with a host's data source.
const HOST_DATA: ExperienceDataSource = {
  // The rate is a fraction and not a percentage: 1284 of 1730 is 0.742.
  effect: async () => ({ injectionCount: 1284, recallCount: 1730, injectionRate: 0.742 }),
  // `total` has to agree with the items, here one.
  tests: async () => ({
    total: 1,
    items: [
      {
        id: '1',
        taskQuery: 'Callbacks time out',
        content: '# Case\nUser: Retry forever?\n\nAssistant: For 30 s.',
      },
    ],
  }),
  // The second message has no time and carries a tool call, so both shapes of a message are
  // present.
  trajectoryMessages: async () => ({
    items: [
      { role: 'user', content: 'Why do the **callbacks** pile up?', createdAt: '2025-06-12T06:35:00Z' },
      {
        role: 'assistant',
        content: 'The retries have no budget.',
        tools: [{ id: '1', name: 'grep', status: 'completed', input: { pattern: 'retry' } }],
      },
    ],
  }),
};

/**
 * The data source is a module constant, so the dashboard receives the same object on every render.
 */
function ExperienceWithHostData() {
  return (
    <SampleServerProvider>
      <div style={FRAME}>
        <ExperienceDashboardContainer
          uri="halvet://~/memories/experiences/retry-with-a-budget.md"
          dataSource={HOST_DATA}
        />
      </div>
    </SampleServerProvider>
  );
}

export default {
  title: 'File workflows',
  examples: { 'Access control': AccessControl, Pickers, 'Experience with host data': ExperienceWithHostData },
} satisfies Family;
