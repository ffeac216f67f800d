/*
 * Draws the dialog for one request that an engine's extension is waiting on, choosing the question
 * by `request.method`. Select, input and editor answer with `{ value }`, confirm with `{ confirmed
 * }`. Nothing is sent from here: answers, cancelling and hiding go to the callbacks of the owner.
 * Each question takes out `request` and `onAnswer` and passes the remaining callbacks on to
 * `DialogBox` as `frame`.
 */
import { Button } from "@renderer/kit/button";
import { DialogBox, PromptBody } from "@renderer/kit/dialog";
import { Field, TextArea } from "@renderer/kit/field";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { splitPromptText } from "@renderer/kit/prompt-text";
import { showHidden } from "@renderer/kit/show-hidden";
import type { BlockingUiRequest, ExtensionUiResponse } from "@shared/engine/extension-ui";
import { CircleQuestionMark } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import styles from "./extension-ui-dialog.module.css";
import { useKeptAnswer } from "./kept-answers";

const EDITOR_ROWS = 12;

/**
 * `Method` narrows `request` to the matching member of the union, so a question can read its own
 * fields, such as `prefill`, without a check. Left at its default it admits every method, as
 * `ExtensionQuestion` needs.
 */
interface QuestionProps<Method = BlockingUiRequest["method"]> {
  request: Extract<BlockingUiRequest, { method: Method }>;
  onAnswer(answer: ExtensionUiResponse): void;
  onCancel(): void;
  onHide(): void;
}

/**
 * `request` is kept apart from the handlers so that the switch can narrow it in each case. A
 * method added to the union needs a case here.
 */
export function ExtensionQuestion({ request, ...handlers }: QuestionProps) {
  switch (request.method) {
    case "select":
      return <SelectQuestion request={request} {...handlers} />;
    case "confirm":
      return <ConfirmQuestion request={request} {...handlers} />;
    case "input":
      return <InputQuestion request={request} {...handlers} />;
    case "editor":
      return <EditorQuestion request={request} {...handlers} />;
  }
}

/**
 * What declining means is up to the question: confirm sends an answer, while input and editor
 * cancel.
 */
function Answers({ label, onAccept, onDecline }: { label: string; onAccept(): void; onDecline(): void }) {
  const { t } = useTranslation();
  return (
    <>
      <Button onClick={() => onDecline()}>{t("common.cancel")}</Button>
      <Button variant="primary" onClick={onAccept}>
        {label}
      </Button>
    </>
  );
}

function SelectQuestion({ request, onAnswer, ...frame }: QuestionProps<"select">) {
  const { t } = useTranslation();
  // `||` makes an empty title fall back as well as a missing one. The index is the key because two
  // options may have the same text. `showHidden` affects only what the button displays; the answer
  // carries the option exactly as it came.
  return (
    <DialogBox prompt={request.title || t("chat.extensionUi.selectFallbackTitle")} {...frame}>
      <div className={styles.promptOptions}>
        {request.options?.map((value, index) => (
          <Button key={index} icon={CircleQuestionMark} onClick={() => onAnswer({ value })}>
            {showHidden(value)}
          </Button>
        ))}
      </div>
    </DialogBox>
  );
}

function ConfirmQuestion({ request, onAnswer, ...frame }: QuestionProps<"confirm">) {
  const { t } = useTranslation();
  // Declining is an answer here: the extension gets `{ confirmed: false }`. `onCancel` stays a
  // separate way out, handed to `DialogBox` in `frame`.
  const actions = (
    <Answers
      label={t("common.confirm")}
      onAccept={() => onAnswer({ confirmed: true })}
      onDecline={() => onAnswer({ confirmed: false })}
    />
  );
  return (
    <DialogBox prompt={request.title || t("common.confirm")} actions={actions} {...frame}>
      {request.message && <PromptBody text={request.message} />}
    </DialogBox>
  );
}

function InputQuestion({ request, onAnswer, ...frame }: QuestionProps<"input">) {
  const { t } = useTranslation();
  // The text is held by `useKeptAnswer` rather than plain state, so it can survive the question
  // being closed and shown anew. That hook decides which texts are kept.
  const [value, setValue] = useKeptAnswer(request);
  const prompt = request.title || t("chat.extensionUi.inputFallbackTitle");
  const submit = () => onAnswer({ value });

  function submitOnEnter(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms the composed characters. Submitting then
    // would send an unfinished text.
    if (event.key !== "Enter" || isImeComposing(event)) return;
    event.preventDefault();
    submit();
  }

  return (
    <DialogBox
      prompt={prompt}
      actions={<Answers label={t("common.submit")} onAccept={submit} onDecline={frame.onCancel} />}
      {...frame}
    >
      <Field
        data-autofocus
        className="mt-3"
        aria-label={splitPromptText(prompt).heading}
        placeholder={request.placeholder}
        value={value}
        onChange={(event) => setValue(event.target.value)}
        onKeyDown={submitOnEnter}
      />
    </DialogBox>
  );
}

function EditorQuestion({ request, onAnswer, ...frame }: QuestionProps<"editor">) {
  const { t } = useTranslation();
  // The text starts from `prefill`, or empty if the request has none. Enter isn't handled as in
  // `InputQuestion`, since an edited text may have several lines; the Save button submits it.
  const [value, setValue] = useKeptAnswer(request, request.prefill);
  const prompt = request.title || t("chat.extensionUi.editFallbackTitle");
  const actions = (
    <Answers label={t("common.save")} onAccept={() => onAnswer({ value })} onDecline={frame.onCancel} />
  );
  return (
    <DialogBox wide prompt={prompt} actions={actions} {...frame}>
      <TextArea
        data-autofocus
        code
        resizable
        className="mt-3"
        rows={EDITOR_ROWS}
        aria-label={splitPromptText(prompt).heading}
        value={value}
        onChange={(event) => setValue(event.target.value)}
      />
    </DialogBox>
  );
}
