/*
 * Draws the find bar for the chat and hands the typed text to useMatches, which searches the
 * container, marks the matches and scrolls to them. The bar shows the position and count that come
 * back and asks for steps through go. The field is uncontrolled: query follows what is typed, but
 * nothing writes it back. While the search for the current query is incomplete, a spinner replaces
 * the magnifier, though matches found so far can already be counted and stepped through.
 */
import { IconButton } from "@renderer/kit/icon-button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { Spinner } from "@renderer/kit/spinner";
import { useEscape } from "@renderer/kit/use-escape";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { ChevronDown, ChevronUp, Search, X } from "lucide-react";
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./chat-search.module.css";
import { useMatches } from "./use-matches";

interface ChatSearchProps {
  containerRef: RefObject<HTMLElement | null>;
  /** Every change focuses the field and selects its text. */
  focusNonce: number;
  onClose(): void;
}

export function ChatSearch({ containerRef, focusNonce, onClose }: ChatSearchProps) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  const [query, setQuery] = useState("");
  const [focused, setFocused] = useState(false);
  // Read on the first render, before the effect below moves the focus into the field, so that
  // close can give it back.
  const [focusedBefore] = useState(document.activeElement);
  const { count, current, complete, go } = useMatches(containerRef, query);
  // Moving from the field to a button fires blur and then focus, so focused ends up true anywhere
  // within the bar.
  useEscape(close, useChatVisible() && focused);

  useEffect(() => {
    input.current?.focus();
    input.current?.select();
  }, [focusNonce]);

  function close() {
    // Without preventScroll, the browser could scroll to the refocused element and lose the match
    // being read.
    if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
    onClose();
  }

  function stepOnEnter(event: KeyboardEvent) {
    // An Enter that confirms an IME composition belongs to the text and must not step.
    if (event.key !== "Enter" || isImeComposing(event)) return;
    event.preventDefault();
    go(event.shiftKey ? -1 : 1);
  }

  return (
    <search className={styles.findBar} onFocus={() => setFocused(true)} onBlur={() => setFocused(false)}>
      {complete ? <Search className="icon text-dim" /> : <Spinner className="text-dim" />}
      <input
        ref={input}
        placeholder={t("chat.search.placeholder")}
        aria-label={t("chat.search.placeholder")}
        spellCheck={false}
        onInput={(event) => setQuery(event.currentTarget.value)}
        onKeyDown={stepOnEnter}
      />
      <output className="small quiet mr-1 tabular-nums" aria-busy={!complete}>
        {query && `${count > 0 ? current + 1 : 0}/${count}`}
      </output>
      <IconButton
        size="short"
        icon={ChevronUp}
        label={t("chat.search.previousMatch")}
        disabled={count === 0}
        onClick={() => go(-1)}
      />
      <IconButton
        size="short"
        icon={ChevronDown}
        label={t("chat.search.nextMatch")}
        disabled={count === 0}
        onClick={() => go(1)}
      />
      <IconButton size="short" icon={X} label={t("chat.search.closeWithShortcut")} onClick={close} />
    </search>
  );
}
