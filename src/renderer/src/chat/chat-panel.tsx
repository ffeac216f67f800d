/*
 * Arranges the chat column, side panel, review rail and terminal, and tells the host whether to
 * watch files. The measured row width and the width the side contents need go into
 * resolvePaneLayout, whose answer sets the grid and decides whether and where the review appears.
 * Technical details must be on for the review and the terminal to show.
 */
import { FaultGuard } from "@renderer/kit/fault-guard";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import { useConversationPresentation } from "@renderer/store/interface/conversation-presentation";
import { isChatVisible, isFileWatchDemanded } from "@renderer/store/interface/visibility";
import { quietly } from "@renderer/store/quietly";
import { readClientWidth, useElementMeasure } from "@renderer/util/element-measure";
import { type RefObject, useEffect, useRef, useState } from "react";
import { ChatColumn } from "./chat-column";
import styles from "./chat-panel.module.css";
import { resolvePaneGrid, resolvePaneLayout, sidePanelContentMinWidth } from "./panes/pane-layout";
import { FileSearch, ReviewRail, TerminalPanel } from "./panes/panels";
import { SidePanel } from "./panes/side-panel";
import { useSideContents } from "./panes/use-side-contents";
import { useUnaskedReview } from "./review/use-unasked-review";

/** The one place that tells the host whether the workspace's files have to be watched. */
function useFileWatchDemand(): void {
  const demanded = useAppStore(isFileWatchDemanded);
  useEffect(() => {
    // On a change the cleanup runs before the new effect: from false to true the host is sent
    // false, then true, so the last word is the current demand. On unmounting only false is sent.
    void quietly(oruDesktop.files.setWatchDemand(demanded));
    return () => void quietly(oruDesktop.files.setWatchDemand(false));
  }, [demanded]);
}

/** From a side pane that closes, the focus goes to the file tree beside it, or else to the composer. */
function useFocusAfterSidePane(panel: RefObject<HTMLElement | null>): void {
  // Searches when called, not while rendering, so it finds the elements as they are at that
  // moment.
  const find = (selector: string) => panel.current?.querySelector<HTMLElement>(selector);
  useKeptFocus(panel, (gone) =>
    gone.closest("[data-side-pane], [data-side-panel]")
      ? (find('[role="treeitem"][tabindex="0"]') ?? find("[data-composer] textarea"))
      : null,
  );
}

/** Mounted once, and only hidden while another view is shown. */
export function ChatPanel() {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  // False while another view hides the chat, though reviewOpen itself isn't changed by that.
  const reviewOpen = useAppStore((state) => state.reviewOpen && isChatVisible(state));
  const fileSearchOpen = useAppStore((state) => state.fileSearchOpen);
  const toggleFileSearch = useAppStore((state) => state.toggleFileSearch);
  // Until the row is measured it counts as endlessly wide, so the first layout isn't squeezed for
  // want of a number.
  const [rowWidth, rowRef] = useElementMeasure(readClientWidth, Number.POSITIVE_INFINITY);
  const side = useSideContents();
  const layout = resolvePaneLayout(rowWidth, side && sidePanelContentMinWidth(side), technical && reviewOpen);
  const panel = useRef<HTMLDivElement>(null);
  // Asks what the layout would be with the review open and no side panel, whatever is open now. An
  // unasked review is thus allowed only where it fits beside the chat.
  useUnaskedReview(technical && !side && resolvePaneLayout(rowWidth, null, true).review === "beside");
  useFileWatchDemand();
  useFocusAfterSidePane(panel);

  return (
    <div ref={panel} className="relative flex min-h-0 flex-1 flex-col">
      <div ref={rowRef} className={styles.chatRow} style={resolvePaneGrid(layout)}>
        <FaultGuard>
          <ChatColumn />
        </FaultGuard>
        <SidePanel contents={side} layout={layout} />
        {layout.review && (
          <FaultGuard className="[grid-area:review]">
            <ReviewRail placement={layout.review} />
          </FaultGuard>
        )}
      </div>
      <TerminalPlace />
      {fileSearchOpen && <FileSearch onClose={toggleFileSearch} />}
    </div>
  );
}

/** Once opened, the terminal is only hidden: its shells go on. It measures itself against the whole column. */
function TerminalPlace() {
  const technical = useConversationPresentation((state) => state.technicalDetails);
  const open = useAppStore((state) => state.terminalOpen);
  const [opened, setOpened] = useState(false);
  // Setting state during rendering makes React render this component again at once, before its
  // children. The check of opened stops that from repeating, and nothing sets it back, so the
  // panel stays mounted after closing.
  if (open && !opened) setOpened(true);
  return (
    <div className="contents" hidden={!technical || !open}>
      {opened && <TerminalPanel />}
    </div>
  );
}
