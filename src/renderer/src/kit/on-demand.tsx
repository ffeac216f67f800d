// The one loader of views, panels and dialogs. Not `lazy`: React keeps a suspended view empty for 300 ms,
// however soon its code arrives, and never tries a failed one again.

import { loadTexts } from "@renderer/i18n/texts";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import {
  type ComponentType,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { FaultGuard } from "./fault-guard";
import { Spinner } from "./spinner";
import { useEscape } from "./use-escape";
import { useHeldKeys } from "./use-held-keys";

/** Code comes from the local disk within a frame or two. Only a longer wait is worth showing. */
const PATIENCE_MS = 250;

export interface Loadable {
  /** Never rejects: a failure shows, with Retry, where the component is drawn. */
  preload(): Promise<void>;
  isLoaded(): boolean;
  /** Calls back when the code has arrived. */
  subscribe(listener: () => void): () => void;
}

type OnDemand<Props = object> = ((props: Props) => ReactNode) & Loadable;

/** The import brings the component's stylesheets and English texts with it, and resolves when they apply. */
type Import<Props> = () => Promise<ComponentType<Props>>;

function createLoader<Props extends object>(importComponent: Import<Props>) {
  const useCode = create<{ Component?: ComponentType<Props> }>(() => ({}));
  let request: Promise<void> | undefined;

  function load(): Promise<void> {
    request ??= importComponent().then(
      async (Component) => {
        await loadTexts();
        useCode.setState({ Component });
      },
      (error: unknown) => {
        request = undefined;
        throw error;
      },
    );
    return request;
  }

  /** Every mount asks anew, so the guard's Retry also repeats a failed load. */
  function Loaded({ props, meanwhile }: { props: Props; meanwhile: ReactNode }) {
    const { Component } = useCode();
    const [failure, setFailure] = useState<{ error: unknown }>();
    useLayoutEffect(() => void load().catch((error: unknown) => setFailure({ error })), []);
    if (failure) throw failure.error;
    return Component ? <Component {...props} /> : meanwhile;
  }

  const loadable: Loadable = {
    preload: () => load().catch(() => {}),
    isLoaded: () => useCode.getState().Component !== undefined,
    subscribe: useCode.subscribe,
  };
  return { Loaded, loadable };
}

/**
 * A view or panel, loaded when it is first drawn, inside a `FaultGuard` that offers its `onClose` if it has one:
 * `const FileTree = onDemand(async () => (await import("./file-tree")).FileTree)`.
 */
export function onDemand<Props extends object>(
  importComponent: Import<Props>,
  shape: "pane" | "line" = "pane",
): OnDemand<Props & { onClose?(): void }> {
  const { Loaded, loadable } = createLoader(importComponent);
  function Guarded(props: Props & { onClose?(): void }) {
    return (
      <FaultGuard shape={shape} onClose={props.onClose}>
        <Loaded props={props} meanwhile={shape === "pane" && <LateSpinner />} />
      </FaultGuard>
    );
  }
  return Object.assign(Guarded, loadable);
}

/** The same for a dialog, which is drawn only while it is open. Escape and typing count from that moment. */
export function dialogOnDemand<Props extends object>(
  importComponent: Import<Props>,
): OnDemand<Props & { onClose(): void }> {
  const { Loaded, loadable } = createLoader(importComponent);
  function Guarded(props: Props & { onClose(): void }) {
    const [late] = useState(() => !loadable.isLoaded());
    useHeldKeys(late);
    return (
      <FaultGuard shape="dialog" onClose={props.onClose}>
        <Loaded props={props} meanwhile={<Dismissible onClose={props.onClose} />} />
      </FaultGuard>
    );
  }
  return Object.assign(Guarded, loadable);
}

export function useIsLoaded(code: Loadable): boolean {
  return useSyncExternalStore(code.subscribe, code.isLoaded);
}

/** Follows `value` only once the code that shows it is there, so that the old screen stays instead of a blank. */
export function useOnceLoaded<Value>(value: Value, code: Loadable | undefined): Value {
  const [shown, setShown] = useState(value);
  const guard = useStaleGuard();
  const missing = code && !code.isLoaded() ? code : undefined;
  if (!missing && shown !== value) setShown(value);

  useLayoutEffect(() => {
    const isLatest = guard.begin();
    if (!missing) return;
    const show = () => isLatest() && setShown(value);
    const timer = setTimeout(show, PATIENCE_MS);
    void missing.preload().then(show);
    return () => clearTimeout(timer);
  }, [value, missing, guard]);

  return missing ? shown : value;
}

function LateSpinner() {
  const { t } = useTranslation();
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setLate, PATIENCE_MS, true);
    return () => clearTimeout(timer);
  }, []);
  // The hub puts a view back to where the user left it, which has to wait for the view.
  return (
    <div className="contents" data-navigation-ready="false">
      {late && <Spinner className="m-auto" label={t("common.loading")} />}
    </div>
  );
}

function Dismissible({ onClose }: { onClose(): void }) {
  useEscape(onClose);
  return null;
}
