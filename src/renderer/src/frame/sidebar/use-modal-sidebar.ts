/*
 * Makes the sidebar behave as a modal dialog while it covers the content. One effect keeps Tab
 * inside and moves the focus in and out, another closes the sidebar when the navigation or view
 * changes, and Escape closes it too. Both effects clean up when modal ends or the component
 * unmounts.
 */
import { useEscape } from "@renderer/kit/use-escape";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { useEffect, useRef } from "react";

const TAB_STOPS = 'button:enabled, input:enabled, summary, [tabindex="0"]';
const DIALOGS = 'dialog[open], [role="dialog"], [role="alertdialog"]';

function shownElements(root: ParentNode, selector: string): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(selector)].filter((element) => element.checkVisibility());
}

/**
 * The store offers only a toggle here, so without this check a second close would open the sidebar
 * again.
 */
function closeSidebar(): void {
  const { sidebarOpen, toggleSidebar } = useAppStore.getState();
  if (sidebarOpen) toggleSidebar();
}

function wrapTab(event: KeyboardEvent, sidebar: HTMLElement): void {
  // The sidebar has the dialog role itself, so it is left out of the search. Any other visible
  // dialog, such as the switcher, handles Tab on its own.
  if (event.key !== "Tab" || shownElements(document, DIALOGS).some((dialog) => dialog !== sidebar)) return;
  const stops = shownElements(sidebar, TAB_STOPS);
  // With stops A, B, C, Tab on C goes to A. Shift+Tab reverses them to C, B, A, so on A it goes to
  // C. Elsewhere the browser moves the focus itself.
  if (event.shiftKey) stops.reverse();
  if (document.activeElement !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}

function holdFocus(sidebar: HTMLElement): () => void {
  const onKeyDown = (event: KeyboardEvent) => wrapTab(event, sidebar);
  document.addEventListener("keydown", onKeyDown);
  // Tells the cleanup whether the focus was ever taken; if not, there is none to give back.
  let isHeld = false;
  // Not before: in a window that becomes narrow, it closes at once, and the user writes on.
  const frame = requestAnimationFrame(() => {
    isHeld = true;
    sidebar.querySelector<HTMLElement>("[data-autofocus]")?.focus();
  });
  return () => {
    cancelAnimationFrame(frame);
    document.removeEventListener("keydown", onKeyDown);
    if (!isHeld) return;
    // Unless the navigation that closed it has led the focus elsewhere.
    requestAnimationFrame(() => {
      if (document.activeElement === document.body)
        document.querySelector<HTMLElement>("[data-show-workspace-sidebar]")?.focus();
    });
  };
}

function closeOnNavigation(): () => void {
  const stopTarget = useContentNavigation.subscribe(
    (now, before) => now.target !== before.target && closeSidebar(),
  );
  const stopView = useAppStore.subscribe((now, before) => {
    // Opening a conversation or terminal can leave currentView as it was, so the request flags
    // count too, but only as they turn on.
    const openedConversation = now.composerFocusRequested && !before.composerFocusRequested;
    const openedTerminal = now.terminalFocusRequested && !before.terminalFocusRequested;
    if (now.currentView !== before.currentView || openedConversation || openedTerminal) closeSidebar();
  });
  return () => {
    stopTarget();
    stopView();
  };
}

/** While it covers the content, the sidebar keeps the focus, and closes on Escape and on every navigation. */
export function useModalSidebar(modal: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  useEscape(closeSidebar, modal);
  useEffect(() => (modal && ref.current ? holdFocus(ref.current) : undefined), [modal]);
  useEffect(() => (modal ? closeOnNavigation() : undefined), [modal]);
  return ref;
}
