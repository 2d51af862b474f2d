/*
 * Collects the failures published inside a region and decides where their notices appear. Failures
 * enter through `publish`, land in a store, and are rendered from it as notices that register
 * themselves with the host: either the enclosing region or this one. Regions below the same root
 * share one map of open dialogs, which is how a failure from the page finds its way into a dialog.
 * A region draws its own stack only if its locale or dialog differs from the enclosing region's.
 */
import './request-notices.css';
import { LocaleProvider, useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { createFailureStore, type FailureStore } from '@workspace-ui/client/scoped/failure-store';
import {
  type RegisteredNotice,
  RequestNoticesContext,
  type RequestNoticesRegion,
} from '@workspace-ui/context/request-notices-context';
import {
  type ReactNode,
  useCallback,
  useContext,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { noticeCorner } from './notice-corner';
import { ErrorNoticeStack } from './requests/error-notice-stack';
import { RequestFailureList } from './requests/request-failure-notice';

export interface RequestNoticesProps {
  children: ReactNode;
  locale?: UiLocale;
  /** Keeps failures inside this region from reaching the enclosing one. */
  isolateRequests?: boolean;
  /** False while the panel is hidden. */
  active?: boolean;
  /** The key of the dialog that this region belongs to. */
  modal?: string;
}

/** Shows one notice per failed request inside it: in the topmost dialog, or else in the page's corner. */
export function RequestNotices({
  children,
  locale: givenLocale,
  isolateRequests = false,
  active: ownActive = true,
  modal: ownModal,
}: RequestNoticesProps) {
  const enclosing = useContext(RequestNoticesContext);
  const locale = useUiLocale(givenLocale);
  const modal = ownModal ?? enclosing?.modal;
  const isVisible = useSurfaceActive();
  // A region is only as active as those around it: one hidden ancestor holds back the notices of
  // the whole subtree.
  const active = isVisible && ownActive && (enclosing?.active ?? true);
  // An isolated region gets its own dialog map and hands nothing over, but it can still share the
  // enclosing stack.
  const failures = useFailureRouting(isolateRequests ? undefined : enclosing, ownModal);
  const own = useRegisteredNotices();
  const [container, setContainer] = useState<HTMLElement | null>(null);

  // False for the outermost region, which has no enclosing locale to match, so there is a stack to
  // register with in any case.
  const isShared = enclosing?.locale === locale && enclosing.modal === modal;
  const host = isShared ? enclosing : { ...own, container };
  // `host` can be a new object on each render. Its members are taken out so that the memo below
  // depends on stable callbacks, not on the object.
  const { registerNotice, unregisterNotice } = host;
  const region = useMemo<RequestNoticesRegion>(
    () => ({
      ...failures,
      active,
      locale,
      modal,
      container: host.container,
      registerNotice,
      unregisterNotice,
    }),
    [failures, active, locale, modal, host.container, registerNotice, unregisterNotice],
  );

  const place = <div ref={setContainer} className="kx-request-notices" aria-live="polite" />;
  return (
    <RequestNoticesContext value={region}>
      <LocaleProvider locale={locale}>
        {children}
        <RequestFailureList errors={failures.errors} />
        {!isShared && (modal ? place : createPortal(place, noticeCorner()))}
        {!isShared && own.notices.length > 0 && (
          <ErrorNoticeStack notices={own.notices} onRemove={own.dismissNotice} container={container} />
        )}
      </LocaleProvider>
    </RequestNoticesContext>
  );
}

/** Creates this region's store, and routes each failure to the store that should show it. */
function useFailureRouting(enclosing: RequestNoticesRegion | undefined, modal: string | undefined) {
  // The enclosing `reported` is read only on the first render.
  const [errors] = useState(() => createFailureStore(enclosing?.errors.reported));
  const [ownModals] = useState(() => new Map<string, FailureStore>());
  const modals = enclosing?.modals ?? ownModals;

  const handOver = useEffectEvent(() => {
    for (const failure of errors.getSnapshot()) enclosing?.publish(failure);
  });
  const isDialog = modal !== undefined && modal !== enclosing?.modal;
  // A layout effect, so that the dialog is in the map before the passive effects of the same
  // commit can publish a failure.
  useLayoutEffect(() => {
    if (!isDialog) return;
    modals.set(modal, errors);
    return () => {
      // Has to precede the handover: the enclosing `publish` looks in this same map, and could put
      // the failures back into the closing store.
      modals.delete(modal);
      // Hand over failures that arrived while the dialog was closing; the user hasn't seen them.
      handOver();
    };
  }, [isDialog, modal, modals, errors]);

  return useMemo(
    () => ({
      errors,
      modals,
      // A map iterates in insertion order, so the dialog registered last wins. With 'd1' and then
      // 'd2' open, the failure goes to 'd2'; with none, to this region's store.
      publish: (failure: Parameters<FailureStore['publish']>[0]) =>
        ([...modals.values()].at(-1) ?? errors).publish(failure),
      // The failure may have been routed to any dialog, so each store is asked.
      dismiss: (error: unknown) => {
        for (const store of [errors, ...modals.values()]) store.dismissError(error);
      },
    }),
    [errors, modals],
  );
}

/** Holds the notices in order of arrival. An updated notice retains its position. */
function useRegisteredNotices() {
  const [registered, setRegistered] = useState<readonly RegisteredNotice[]>([]);
  const registerNotice = useCallback((entry: RegisteredNotice) => {
    setRegistered((list) => {
      const index = list.findIndex(({ id }) => id === entry.id);
      return index < 0 ? [...list, entry] : list.with(index, entry);
    });
  }, []);
  const unregisterNotice = useCallback((id: string) => {
    setRegistered((list) => list.filter((entry) => entry.id !== id));
  }, []);
  const dismissNotice = (id: string) => {
    unregisterNotice(id);
    // `registered` is the list of this render, so it still has the entry that was just
    // unregistered.
    registered.find((entry) => entry.id === id)?.onDismiss();
  };
  return { notices: registered.map(({ notice }) => notice), registerNotice, unregisterNotice, dismissNotice };
}
