import { useCopilotStore } from "@renderer/content/copilot-store";
import { useKeptText } from "@renderer/util/use-kept-state";
import { type CopilotSurface, MAX_SEND_LENGTH } from "@shared/assistant/copilot";
import type { NavigationOutcome } from "@shared/assistant/copilot-navigation";
import { createStaleGuard } from "@shared/util/stale-guard";
import { useCallback, useEffect, useState } from "react";
import { useCopilotNavigation } from "../navigation/use-copilot-navigation";
import { useCopilotVoice } from "../voice/use-copilot-voice";
import { useSetup } from "./use-setup";
import { useSnapshot } from "./use-snapshot";
import { useSpokenReplies } from "./use-spoken-replies";

/** How going somewhere ended, unless it succeeded. */
export type Hindrance = Exclude<NavigationOutcome, "opened"> | "unavailable";

export type Copilot = ReturnType<typeof useCopilot>;

export const joined = (...texts: string[]) => texts.filter(Boolean).join("\n").slice(0, MAX_SEND_LENGTH);

/**
 * All that the panel's views show and do. A question is offered to the navigation first. `focusComposer` leaves the
 * focus to a user who is at work in the page, unless it is told to take it `fromAnywhere`.
 */
export function useCopilot(
  open: boolean,
  surface: CopilotSurface,
  focusComposer: (fromAnywhere?: boolean) => void,
) {
  const { sharing, setSharing } = useCopilotStore();
  const { snapshot, update, failure, fail, forgive } = useSnapshot();
  const { setup, setSetup, check } = useSetup(open, fail);
  const { spoken, toggleSpoken, speak } = useSpokenReplies(open);
  const navigation = useCopilotNavigation(open);
  const voice = useCopilotVoice(open, (text, isStillThere) => {
    if (isStillThere && canSend) return void send(text);
    setDraft((typed) => joined(typed, text));
    focusComposer();
  });
  const [draft, setDraft] = useKeptText("oru-desktop.sefa-question");
  /** A question that nobody has got yet: it may only be about where to go. */
  const [undecided, setUndecided] = useKeptText("oru-desktop.sefa-undecided-question");
  /** Such a one, of a page that has been loaded anew since. */
  const [lost] = useState(undecided);
  /** The preference that is being typed. */
  const [memory, setMemory] = useKeptText("oru-desktop.sefa-preference");
  const [sending, setSending] = useState(false);
  const [hindrance, setHindrance] = useState<Hindrance | null>(null);
  /** Only the result of the latest action counts. */
  const [latest] = useState(createStaleGuard);

  const busy = sending || snapshot?.busy === true;
  // What keeps Sefa from answering at all is told by the setup.
  const replyError =
    snapshot?.error === "unavailable" || snapshot?.error === "runtime" ? null : snapshot?.error;
  const error = failure ?? replyError;
  const hasConnectionIssue =
    setup?.error != null ||
    setup?.credentials?.sefa === "missing" ||
    setup?.credentials?.ziv === "missing" ||
    ["authentication", "unavailable", "budget"].includes(navigation.assessment?.status ?? "");
  const canSend = snapshot !== null && !busy && setup?.error === null;

  /** In front of what was typed meanwhile. */
  const putBack = useCallback((text: string) => setDraft((typed) => joined(text, typed)), [setDraft]);

  useEffect(() => {
    if (!lost) return;
    putBack(lost);
    setUndecided("");
  }, [lost, putBack, setUndecided]);

  function speakLast() {
    const last = useCopilotStore.getState().snapshot?.messages.at(-1);
    if (last?.role === "assistant" && last.state === "complete") speak(last.text);
  }

  function arrive() {
    // The host's receipt.
    speakLast();
    // A view may take the focus when it opens, and the next words to Sefa would go there.
    focusComposer(true);
  }

  async function act(work: (isCurrent: () => boolean) => Promise<void>, text = "") {
    const isCurrent = latest.begin();
    setSending(true);
    await work(isCurrent).catch((error) => {
      if (!isCurrent()) return;
      fail(error);
      putBack(text);
    });
    if (!isCurrent()) return;
    setSending(false);
    focusComposer();
  }

  async function send(typed: string) {
    const text = typed.trim();
    if (!text || !canSend) return;
    voice.cancel();
    speechSynthesis.cancel();
    // What was typed beside a spoken question stays.
    setDraft((held) => (held === typed ? "" : held));
    forgive();
    setHindrance(null);
    await act(async (isCurrent) => {
      setUndecided(text);
      const outcome = await navigation.navigate(text).finally(() => setUndecided(""));
      // Stopped before anybody got it.
      if (!isCurrent()) return putBack(text);
      if (outcome === "chat") return ask(text, isCurrent);
      if (outcome === "opened") return arrive();
      if (outcome === "clarify") return;
      setHindrance(outcome);
      putBack(text);
    }, text);
  }

  async function ask(text: string, isCurrent: () => boolean) {
    const answered = await oruDesktop.copilot.send({ text, surface: sharing ? surface : null });
    if (!isCurrent()) return;
    useCopilotStore.getState().setSnapshot(answered);
    const { error } = answered;
    if (!error) return speakLast();
    putBack(text);
    if (error === "unavailable" || error === "runtime") setSetup({ error });
  }

  const choose = (token: string) =>
    act(async (isCurrent) => {
      const outcome = await navigation.choose(token);
      if (!isCurrent()) return;
      if (outcome === "opened") arrive();
      else setHindrance(outcome);
    });

  const setFileAside = () => update(oruDesktop.copilot.setAside);

  const stopReply = () => update(oruDesktop.copilot.stop);

  function stop() {
    latest.begin();
    navigation.cancel();
    voice.cancel();
    speechSynthesis.cancel();
    setSending(false);
    void stopReply().then(() => focusComposer());
  }

  /** Pauses or resumes sharing the page. A reply that may read it is stopped. */
  function toggleSharing() {
    setSharing(!sharing);
    if (sharing && busy) void stopReply();
  }

  return {
    snapshot,
    update,
    failure,
    error,
    setFileAside,
    hasConnectionIssue,
    busy,
    canSend,
    sharing,
    toggleSharing,
    setup,
    check,
    navigation,
    hindrance,
    voice,
    spoken,
    toggleSpoken,
    draft,
    setDraft,
    memory,
    setMemory,
    send,
    choose,
    stop,
  };
}
