/*
 * Draws the chat before it has messages: a greeting, a status line, example prompts, any start
 * failure and the composer with its project picker. The status line and the prompts follow the
 * engine's state in the store, so the page changes by itself as the engine starts, runs or fails.
 * A click on an example goes through the store's `insertPrompt` rather than to the input directly.
 * The column takes its width from the same setting as the composer dock.
 */
import { ChatInput } from "@renderer/composer/chat-input";
import { ChatProjectPicker } from "@renderer/composer/chat-project-picker";
import { CouncilPanels } from "@renderer/council/council-panels";
import { StartFailure } from "@renderer/engine/start-failure";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { BoatMark } from "@renderer/kit/marks";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import styles from "./chat-panel.module.css";
import { messageColumnClass, useChatWidth } from "./chat-width";

/**
 * Each text is the button's label, its React key and the prompt that is inserted, so no two may be
 * alike. They do not pass through `t`.
 */
const EXAMPLE_PROMPTS = [
  "Explain this project structure",
  "Find all TODO comments",
  "Run the test suite",
  "Help me debug an error",
];

/**
 * Used as a store selector: it returns a translation key, a plain string, so store changes that
 * lead to the same key cause no redraw.
 */
function statusLine({ oruStatus, oruStartupPhase, activeWorkspace }: AppState) {
  // Comes first, so that a failed start is reported whether or not a workspace is open.
  if (oruStatus === "error") return "chat.emptyState.startFailed";
  // In a workspace a stopped engine is no obstacle: the first message starts it.
  if (oruStatus !== "starting")
    return activeWorkspace ? "chat.emptyState.pickProject" : "chat.emptyState.chooseProject";
  // Reached only with the status "starting"; any phase but "waiting-on-engine", an unset one
  // included, gives the general text.
  return oruStartupPhase === "waiting-on-engine"
    ? "chat.emptyState.waitingOnEngine"
    : "chat.emptyState.starting";
}

export function EmptyChat({ dropZoneRef }: { dropZoneRef: RefObject<HTMLDivElement | null> }) {
  const { t } = useTranslation();
  const column = messageColumnClass(useChatWidth());
  const status = useAppStore(statusLine);
  // Narrower than the status line: with a stopped engine and an open workspace the reader is asked
  // to pick a project, but no examples are shown.
  const running = useAppStore((state) => state.oruStatus === "running");
  const insertPrompt = useAppStore((state) => state.insertPrompt);

  return (
    <div className={cx("scroll", styles.emptyChat)}>
      <div className={column}>
        <div className="mb-8 grid justify-items-center text-center">
          <span role="img" aria-label={ORU_DESKTOP_PRODUCT_NAME}>
            <BoatMark className="size-12 text-tone" />
          </span>
          <h1 className="greeting mt-4">{t("chat.emptyState.title", { agent: AGENT_LABEL })}</h1>
          <p className="read quiet mt-1" role="status">
            {t(status, { agent: AGENT_LABEL })}
          </p>
        </div>
        {running && (
          <div className="mb-4 flex flex-wrap justify-center gap-2">
            {EXAMPLE_PROMPTS.map((prompt) => (
              <Button key={prompt} className="font-normal" onClick={() => insertPrompt(prompt, true)}>
                {prompt}
              </Button>
            ))}
          </div>
        )}
        <StartFailure />
        <FaultGuard shape="line">
          <CouncilPanels />
        </FaultGuard>
        <div className={styles.emptyComposer}>
          <ChatInput dropZoneRef={dropZoneRef} />
        </div>
        <FaultGuard shape="line">
          <ChatProjectPicker />
        </FaultGuard>
      </div>
    </div>
  );
}
