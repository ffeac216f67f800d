/*
 * Shows what the store holds from an engine's extensions: a pending question as a dialog, and a
 * notice as a toast. A question can be hidden and brought back without leaving the store, so it
 * goes on waiting meanwhile. It ends through an answer or a cancel, which first run `settle` and
 * then call the store's `respondExtensionUi` or `dismissExtensionUi`. While it is hidden, a pill
 * takes its place and the keyboard shortcut toggles it.
 */
import { cx } from "@renderer/kit/class-names";
import { DialogOverlay } from "@renderer/kit/dialog";
import { isImeComposing } from "@renderer/kit/ime-composing";
import type { NoticeVariant } from "@renderer/kit/notice";
import { DIALOG_TOGGLE_LABEL, isDialogToggleKey } from "@renderer/kit/prompt-text";
import { Toast } from "@renderer/kit/toast";
import { noteAnswered } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import type { BlockingUiRequest } from "@shared/engine/extension-ui";
import { Eye } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { ExtensionQuestion } from "./extension-questions";
import styles from "./extension-ui-dialog.module.css";
import { forgetAnswer } from "./kept-answers";

const NOTIFY_TOAST_TIMEOUT_MS = 5000;
/**
 * Keyed by `unknown` so that any `notifyType` can be looked up. Types other than these two give
 * undefined, which leaves the look to `Toast`.
 */
const NOTICE_VARIANTS = new Map<unknown, NoticeVariant>([
  ["warning", "warn"],
  ["error", "bad"],
]);

/** What an engine's extensions ask. */
export function ExtensionUiDialog() {
  const request = useAppStore((state) => state.extensionUiRequest);
  // The key mounts a fresh prompt for each request. Without it, a question that follows a hidden
  // one would start out hidden too.
  return request && <HideablePrompt key={request.id} request={request} />;
}

/** What they tell. */
export function NotifyToast() {
  const { t } = useTranslation();
  const notice = useAppStore((state) => state.extensionNotify);
  const dismiss = useAppStore((state) => state.dismissExtensionNotify);
  if (!notice) return null;
  // Keyed by the notice, so a second one gets a new toast instead of taking over the state of the
  // first.
  return (
    <Toast
      key={notice.id}
      variant={NOTICE_VARIANTS.get(notice.notifyType)}
      timeoutMs={NOTIFY_TOAST_TIMEOUT_MS}
      onClose={dismiss}
    >
      {notice.message || t("chat.extensionUi.notificationFallback")}
    </Toast>
  );
}

/** Escape and the backdrop only hide the question: the user may want to read the chat before answering. */
function HideablePrompt({ request }: { request: BlockingUiRequest }) {
  const [hidden, setHidden] = useState(false);
  const respond = useAppStore((state) => state.respondExtensionUi);
  const dismiss = useAppStore((state) => state.dismissExtensionUi);
  const hide = () => setHidden(true);
  const takesText = request.method === "input" || request.method === "editor";
  // Both ways of ending the question pass through here, so its typed text is dropped with it.
  // Hiding doesn't, because the text must still be there when the question returns.
  function settle() {
    noteAnswered();
    forgetAnswer(request.id);
  }

  useEffect(() => {
    // Listens in the capture phase on `window`, ahead of handlers further down the page. The
    // removal below has to pass the same `true`, or the listener would stay after unmounting.
    function onKeyDown(event: KeyboardEvent) {
      if (isImeComposing(event) || !isDialogToggleKey(event)) return;
      event.preventDefault();
      // Works from the current value rather than a captured `hidden`, which lets the effect run
      // once with no dependencies.
      setHidden((was) => !was);
    }
    window.addEventListener("keydown", onKeyDown, true);
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, []);

  return (
    <>
      <DialogOverlay unasked={takesText ? "for-text" : true} hidden={hidden} onDismiss={hide}>
        <ExtensionQuestion
          request={request}
          onAnswer={(answer) => {
            settle();
            respond(request.id, answer);
          }}
          onCancel={() => {
            settle();
            dismiss();
          }}
          onHide={hide}
        />
      </DialogOverlay>
      {hidden && <HiddenPromptPill onShow={() => setHidden(false)} />}
    </>
  );
}

function HiddenPromptPill({ onShow }: { onShow(): void }) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      className={cx("popover", styles.promptPill)}
      // The focus stays where the user goes on after the answer.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onShow}
    >
      <Eye className="icon text-tone" />
      {t("chat.extensionUi.waitingForAnswer")}
      <span className="quiet font-normal">
        {t("chat.extensionUi.showWithShortcut", { shortcut: DIALOG_TOGGLE_LABEL })}
      </span>
    </button>
  );
}
