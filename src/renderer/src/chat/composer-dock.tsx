/*
 * Stacks the council panels, a notice about a turn still in progress, a start failure and the chat
 * input in one column as wide as the messages. The notice depends on a store flag alone. `ref`
 * hands the outer element to the parent, while `dropZoneRef` is only passed on to the input. Being
 * memoised, the dock is redrawn by its parent only when one of these two refs is a different
 * object.
 */
import { ChatInput } from "@renderer/composer/chat-input";
import { CouncilPanels } from "@renderer/council/council-panels";
import { StartFailure } from "@renderer/engine/start-failure";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { memo, type Ref, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import styles from "./chat-panel.module.css";
import { messageColumnClass, useChatWidth } from "./chat-width";

interface ComposerDockProps {
  ref: Ref<HTMLDivElement>;
  dropZoneRef: RefObject<HTMLDivElement | null>;
}

/** Floats over the foot of the conversation. */
export const ComposerDock = memo(function ComposerDock({ ref, dropZoneRef }: ComposerDockProps) {
  const { t } = useTranslation();
  const reattached = useAppStore((state) => state.reattachedMidTurn);
  // `useChatWidth` is a hook called within this markup, so it has to stay outside conditions and
  // callbacks.
  return (
    <div ref={ref} className={styles.dock}>
      <div className={messageColumnClass(useChatWidth())}>
        <FaultGuard shape="line">
          <CouncilPanels />
        </FaultGuard>
        {reattached && (
          <p className="mb-2 flex items-center gap-2 px-2" role="status">
            <Spinner tiny className="text-tone" />
            <span>
              {t("chat.reattached.stillWorking", { agent: AGENT_LABEL })}{" "}
              <span className="quiet">{t("chat.reattached.responseWillAppear")}</span>
            </span>
          </p>
        )}
        <StartFailure />
        <ChatInput dropZoneRef={dropZoneRef} />
      </div>
    </div>
  );
});
