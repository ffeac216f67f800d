/*
 * Gives a React component the commands and state of voice dictation. The controller turns toggle,
 * hold and release into the start and finish of a session, which reports its phases, texts and
 * errors back through the host object from start(). The hook mirrors phase and error into React
 * state, and ends a recording when the component unmounts, the page is hidden or the chat goes out
 * of sight.
 */
import { useAppStore } from "@renderer/store/app-store";
import { isChatVisible } from "@renderer/store/interface/visibility";
import { errorMessage } from "@shared/util/errors";
import type { VoiceModel } from "@shared/voice/voice-models";
import { modelInUse } from "@shared/voice/voice-status";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import type { DictationPhase, DictationSession } from "./dictation-session";
import { reloadVoiceStatus, useVoiceStatus } from "./voice-status-store";

interface DictationHandlers {
  onStart(): void;
  /** Each text is the whole transcript so far. */
  onInterim(text: string): void;
  onFinal(text: string): void;
}

interface DictationCommands {
  toggle(): void;
  hold(): void;
  release(): void;
  /** The microphone closes at once, and what was said so far still arrives. Then true, unless some of it is lost. */
  end(): Promise<boolean>;
  /** No handler is called after this. */
  cancel(): void;
  owesWords(): boolean;
  /** It has heard no voice. */
  isSilent(): boolean;
}

interface DictationState {
  phase: DictationPhase;
  /** The last failure, until the next start. */
  error: string | null;
}

export interface VoiceDictation extends DictationState, DictationCommands {
  /** A speech model is there to transcribe with. */
  ready: boolean;
  model: VoiceModel | null;
}

const IDLE: DictationState = { phase: "idle", error: null };

const currentModel = () => modelInUse(useVoiceStatus.getState().status);

/** Starts and ends one session after another. All that records and recognises is loaded by the first. */
function createController(
  handlers: () => DictationHandlers,
  onChange: (state: DictationState) => void,
): DictationCommands {
  // Kept beside React's copy, so that a command sees a new phase at once and not after the next
  // render.
  let state = IDLE;
  let session: DictationSession | undefined;
  // Set while a session opens. The phase is still idle then, so this is what blocks a second
  // start, and what end() and cancel() mark.
  let starting: { cancelled: boolean } | undefined;
  let held = false;

  function change(changes: Partial<DictationState>) {
    state = { ...state, ...changes };
    onChange(state);
  }

  async function start() {
    if (starting || !currentModel()) return;
    const startedByHold = held;
    starting = { cancelled: false };
    change({ error: null });
    try {
      const { DictationSession } = await import("./dictation-session");
      session = await DictationSession.open({
        model: currentModel,
        isHeld: () => held,
        onPhase: (phase) => change({ phase }),
        onInterim: (text) => handlers().onInterim(text),
        onFinal: (text) => handlers().onFinal(text),
        onError: (error) => change({ error }),
      });
      // The microphone could not be called back while it was opening, so a cancelled start is
      // dropped here, before onStart.
      if (starting.cancelled) return session.discard();
      handlers().onStart();
      change({ phase: "recording" });
      // A key let go during the opening had no session to finish yet, so release() leaves that to
      // this line.
      if (startedByHold && !held) void session.finish();
    } catch (error) {
      change({ error: errorMessage(error) });
    } finally {
      starting = undefined;
    }
  }

  return {
    toggle() {
      if (state.phase === "recording") void session?.finish();
      // finish() has already moved the phase to transcribing if there is a model, so the click
      // that ends a recording doesn't start another.
      if (state.phase !== "idle") return;
      held = false;
      void start();
    },
    hold() {
      // A recording begun by toggle() isn't taken over: held stays false, and release() then
      // leaves it running.
      if (state.phase !== "idle") return;
      held = true;
      void start();
    },
    release() {
      if (!held) return;
      held = false;
      if (!starting) void session?.finish();
    },
    async end() {
      held = false;
      if (starting) starting.cancelled = true;
      // A session that has already ended gives its first answer again, because finish() keeps its
      // promise.
      return starting || !session ? true : session.finish();
    },
    owesWords: () => session?.owesWords ?? false,
    isSilent: () => session?.isSilent ?? true,
    cancel() {
      held = false;
      if (starting) starting.cancelled = true;
      session?.discard();
      session = undefined;
      // A discarded session reports no more phases, so idle has to be set here.
      if (state.phase !== "idle") change({ phase: "idle" });
    },
  };
}

export function useVoiceDictation(handlers: DictationHandlers): VoiceDictation {
  // The controller is made once, and reads the handlers of the latest render through this ref.
  const latestHandlers = useRef(handlers);
  useLayoutEffect(() => {
    latestHandlers.current = handlers;
  });
  const [state, setState] = useState(IDLE);
  const [commands] = useState(() => createController(() => latestHandlers.current, setState));
  const { end } = commands;
  // Ends and doesn't cancel, so the last words still reach the handlers after unmounting.
  useEffect(() => () => void end(), [end]);
  useEffect(() => {
    const endUnseen = () => document.hidden && end();
    document.addEventListener("visibilitychange", endUnseen);
    const unsubscribe = useAppStore.subscribe((now, before) => {
      // Only the step from visible to not visible counts, not every store update.
      if (isChatVisible(before) && !isChatVisible(now)) void end();
    });
    return () => {
      document.removeEventListener("visibilitychange", endUnseen);
      unsubscribe();
    };
  }, [end]);

  useEffect(() => {
    const reload = () => void reloadVoiceStatus().catch(() => {});
    reload();
    return useAppStore.subscribe((now, before) => now.currentView !== before.currentView && reload());
  }, []);
  const model = modelInUse(useVoiceStatus(({ status }) => status))?.model ?? null;

  return { ...state, ...commands, ready: model !== null, model };
}
