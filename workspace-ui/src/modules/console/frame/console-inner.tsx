/*
 * Puts the console together: it works out which modes are visible, keeps the current one and
 * renders the toolbar, the task notices and one panel per mode. Command state comes from
 * `useCommandConsole` and flows down as props, while user actions come back through the callbacks
 * defined here. The conversation can report itself disabled, which removes its mode from the
 * toolbar. Several callbacks must render before they move the focus, so the order of their steps
 * matters.
 */
import './console-inner.css';
import { LocaleProvider, useUiLocale } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import type { CommandConsoleProps } from '@workspace-ui/components/command-console/command-console-props';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { TaskNotices } from '@workspace-ui/components/task-notices/task-notices';
import { resolveConsoleLabels } from '@workspace-ui/i18n/console-labels';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { useContext, useId, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { defaultQuickCommands } from '../catalogue/command-list';
import { ConsoleSkeleton } from '../conversation/console-skeleton';
import { CONSOLE_MODES, type ConsoleMode, type ConsoleProps } from '../options/console-props';
import { useCommandConsole } from '../store/use-command-console';
import { consoleRenderErrorTexts } from '../texts/console-render-error-texts';
import { CommandActions } from './command-actions';
import { ConsolePanel } from './console-panel';
import { ConsoleToolbar } from './console-toolbar';
import { loadConversation } from './conversation-slot';
import { rootAttributes } from './root-attributes';
import { TaskNoticesHostedContext } from './task-notices-hosted-context';
import { focusInput, useCommandFocus } from './use-command-focus';
import { useConsoleMode } from './use-console-mode';
import { useConsolePanelTransition } from './use-console-panel-transition';
import { useHostTaskTracking } from './use-host-task-tracking';

/**
 * `LazyComponent` is given a module with a default export, so the named export is wrapped as one.
 */
const loadCommandConsole = async () => ({
  default: (await import('@workspace-ui/components/command-console/command-console')).CommandConsole,
});

/** The toolbar, the task notices and the panels of both modes. */
export function ConsoleInner({ host }: { host: ConsoleProps }) {
  const { modes = CONSOLE_MODES, scopeKey, slots, className } = host;
  const locale = useUiLocale(host.locale);
  const labels = resolveConsoleLabels(host.labels);
  const errorTexts = consoleRenderErrorTexts();
  const panelId = useId();
  const focus = useCommandFocus();
  // When a surrounding component already shows the task notices, they are left out here, so they
  // don't appear twice.
  const areNoticesHosted = useContext(TaskNoticesHostedContext);
  useHostTaskTracking(host.trackedTasks);

  const conversationRef = useRef<HTMLDivElement>(null);
  // State rather than a ref, because the conversation needs a new render once the toolbar's
  // element exists.
  const [toolbarElement, setToolbarElement] = useState<HTMLElement | null>(null);
  // Set by the conversation itself through `onDisabledChange`.
  const [isBotDisabled, setBotDisabled] = useState(false);
  // With both modes and a disabled bot, only `command` is left. The command mode is never filtered
  // out here.
  const visibleModes = modes.filter((each) => each === 'command' || !isBotDisabled);
  const { mode, setMode } = useConsoleMode(host, visibleModes);
  // The second argument tells whether there is another panel to switch to at all.
  const { animating, endTransition } = useConsolePanelTransition(mode, visibleModes.length > 1);
  const commands = useCommandConsole(host, visibleModes.includes('command'));

  // A layout effect runs after the DOM has changed but before the browser paints, so focus left in
  // the conversation can be moved without a visible gap.
  useLayoutEffect(() => {
    if (mode === 'command') focus.rescueFocus(conversationRef.current);
  }, [mode, focus]);

  const chooseMode = (next: ConsoleMode) => {
    // Render first: a hidden panel can't take the focus.
    flushSync(() => setMode(next));
    // The refs are read only now, after the forced render, so they point to the panels as they are
    // in the new mode.
    focusInput(next === 'command' ? focus.panelRef.current : conversationRef.current);
  };
  // Fills the input and focuses it, but runs nothing. The history's entries are disabled during a
  // run, so unlike below no forced render is needed.
  const recall = (command: string) => {
    commands.setCommand(command);
    focus.focusCommandInput();
  };
  const startNewSession = () => {
    // Render first: while a command runs, the input is disabled and can't take the focus.
    flushSync(commands.clear);
    // An empty recall clears whatever was typed and puts the focus into the input.
    recall('');
  };
  // What both panels share. `active` follows the mode, while `isAnimating` is true just for the
  // panel that the transition names, and both report its end to the same handler.
  const panelState = (panel: ConsoleMode) => ({
    panelId,
    mode: panel,
    active: mode === panel,
    isAnimating: animating === panel,
    onTransitionEnd: endTransition,
  });

  // Everything the lazily loaded command view needs, collected in one object for `contentProps`. A
  // handler given for the command mode takes precedence over the host's general `onOpenUri`, and
  // the host's quick commands replace the default ones entirely, even when the list is empty.
  const commandView: CommandConsoleProps = {
    inputRef: focus.inputRef,
    records: commands.records,
    history: commands.history,
    value: commands.command,
    commands: commands.commands,
    commandGroups: commands.commandGroups,
    busy: commands.isExecuting,
    quickCommands: host.quickCommands ?? defaultQuickCommands(),
    locale,
    labels: labels.commandConsole,
    onValueChange: commands.setCommand,
    onSubmit: commands.execute,
    onCancel: commands.cancel,
    onOpenUri: host.command?.onOpenUri ?? host.onOpenUri,
  };

  // The toolbar and each panel have their own error boundary, so a render error in one leaves the
  // others working, and a new `scopeKey` resets them. The conversation panel depends on `modes`,
  // not on `visibleModes`: it has to stay mounted while the bot is disabled, or it could never
  // report that the bot is available again. The command panel can follow `visibleModes`, as
  // nothing has to be reported from there.
  return (
    <LocaleProvider locale={locale}>
      <div {...rootAttributes(host)} className={classNames('kx-console', className)}>
        {!areNoticesHosted && (
          <TaskNotices
            locale={locale}
            notices={host.taskNotices}
            hideCommandTaskNotifications={host.hideCommandTaskNotifications}
            onOpenMemoryUri={host.conversation?.onOpenUri ?? host.onOpenUri}
            onTaskTrackingChange={host.onTaskTrackingChange}
          />
        )}
        {mode && (
          <ErrorBoundary message={errorTexts.toolbar} resetKeys={[scopeKey]}>
            <ConsoleToolbar
              mode={mode}
              modes={visibleModes}
              panelId={panelId}
              labels={labels}
              modesRef={focus.rescueRef}
              conversationActionsRef={setToolbarElement}
              onModeChange={chooseMode}
              commandActions={
                <CommandActions
                  history={commands.history}
                  isExecuting={commands.isExecuting}
                  labels={labels}
                  onRecall={recall}
                  onClear={startNewSession}
                />
              }
            >
              {slots?.toolbar}
            </ConsoleToolbar>
          </ErrorBoundary>
        )}
        {modes.includes('conversation') && (
          <ConsolePanel ref={conversationRef} eager {...panelState('conversation')}>
            <RequestNotices active={mode === 'conversation'}>
              <ErrorBoundary resetKeys={[scopeKey]}>
                <LazyComponent
                  load={loadConversation}
                  fallback={<ConsoleSkeleton label={labels.conversation} />}
                  contentProps={{
                    host,
                    active: mode === 'conversation',
                    locale,
                    labels,
                    toolbarElement,
                    panelRef: conversationRef,
                    onDisabledChange: setBotDisabled,
                  }}
                />
              </ErrorBoundary>
            </RequestNotices>
          </ConsolePanel>
        )}
        {visibleModes.includes('command') && (
          <ConsolePanel ref={focus.panelRef} {...panelState('command')}>
            <ErrorBoundary monitoringRegion="commands" message={errorTexts.command} resetKeys={[scopeKey]}>
              {slots?.commandHelp}
              <LazyComponent
                load={loadCommandConsole}
                contentProps={commandView}
                fallback={<ConsoleSkeleton label={labels.command} />}
              />
            </ErrorBoundary>
          </ConsolePanel>
        )}
      </div>
    </LocaleProvider>
  );
}
