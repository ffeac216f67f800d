import { contentErrorText, isFull } from "@renderer/content/content-errors";
import { Field, TextArea } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { FormDialog } from "@renderer/kit/form-dialog";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { SelectField } from "@renderer/kit/select-field";
import { useAppStore } from "@renderer/store/app-store";
import { useCall } from "@renderer/util/use-call";
import {
  MAX_BODY_BYTES,
  MAX_TITLE_LENGTH,
  PERSONAL_CONTENT_WORKSPACE_ID,
} from "@shared/content/content-model";
import type { ContentLibrary, ContentSnapshot } from "@shared/content/types";
import type { Translate } from "@shared/i18n/translate";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { contentReply } from "../content-reply";
import { useContentRead } from "../use-content-read";
import { openContentPage } from "./open-content-page";
import { preparedStore } from "./prepared-store";
import { destinationChoices } from "./store-choices";

/** Makes a page of a text that the user came across. Nothing is written until they save. */
export function PageCaptureDialog() {
  const draft = useAppStore((state) => state.noteDraft);
  const markup = useAppStore((state) => state.noteDraftMarkup);
  if (draft === null) return null;
  return markup ? (
    <MarkedCapture key={draft} text={draft} markup={markup} onClose={useAppStore.getState().clearNoteDraft} />
  ) : (
    <PageCaptureForm key={draft} initialBody={draft} />
  );
}

/** With what a page would take up of the marked part, which the editor tells. */
const MarkedCapture = dialogOnDemand(async () => {
  const { markedMarkdown } = await import("../editor/marked-markdown");
  return ({ text, markup }: { text: string; markup: string }) => {
    const [body] = useState(() => markedMarkdown(markup, text));
    return <PageCaptureForm initialBody={body} />;
  };
});

function destinationsIn(library: IpcResult<ContentLibrary> | undefined, chosen: string, t: Translate) {
  if (!library) return [{ value: chosen, label: t("workspaceContent.loading"), disabled: true }];
  const choices = destinationChoices(library.ok ? library.value.workspaces : [], t);
  if (choices.some(({ value }) => value === chosen)) return choices;
  return [{ value: chosen, label: t("contentLibrary.chooseDestination"), disabled: true }, ...choices];
}

/** Lines that stay apart by themselves: those that other programs keep at the top, and code. */
const KEPT =
  /(?<![\s\S])---\n(?:.+\n)*?---$\n?|^[ \t]*(?:(?:[-+*]|\d+[.)])[ \t]+)*(`{3,}(?=[^`\n]*$)|~{3,})[\s\S]*?(?:\n[ \t]*\1|(?![\s\S]))|(?<=\n[ \t]*\n)(?: {4}|\t).*(?:\n(?: {4}|\t).*)*/;
/** Where a line of Markdown goes on with the words of the next: neither of them is a heading or a row, nor begins the next item. */
const JOINT = /\n(?<=^(?!\s*(?:[#|]|```)).*\S\n)(?=[ \t]*(?!(?:[-+*]|#+|\d+[.)])\s|[>|]|```)\S)/;
const KEPT_OR_JOINT = new RegExp(`${KEPT.source}|${JOINT.source}`, "gm");

/** The text with the lines that it was typed in, which two blanks at their ends keep apart. */
const withOwnLines = (text: string) => text.replace(KEPT_OR_JOINT, (part) => (part === "\n" ? "  \n" : part));

function PageCaptureForm({ initialBody }: { initialBody: string }) {
  const { t } = useTranslation();
  const { clearNoteDraft } = useAppStore.getState();
  const [{ noteDraftWorkspace, noteDraftSource }] = useState(useAppStore.getState);
  const [destination, setDestination] = useState(noteDraftWorkspace ?? PERSONAL_CONTENT_WORKSPACE_ID);
  const [title, setTitle] = useState("");
  const [body, setBody] = useState(initialBody);
  // The same for every try, so that a page which was saved after all is not made twice.
  const [id] = useState(() => crypto.randomUUID());
  const library = useContentRead("library", () => oruDesktop.content.library());
  const { busy, error, call, reset } = useCall();
  const destinations = destinationsIn(library, destination, t);
  const isListed = destinations.some(({ value, disabled }) => value === destination && !disabled);
  const chosen = library?.ok ? library.value.workspaces.find((store) => store.id === destination) : undefined;
  const total = error === "limit" ? chosen?.pages.length : undefined;
  const isTyped = title !== "" || body !== initialBody;

  async function createPage(): Promise<IpcResult<ContentSnapshot>> {
    const store = await preparedStore(destination);
    if (!store.ok) return store;
    const text = { title, body: withOwnLines(body), document: null };
    const page = { type: "create-page", id, parentId: null, ...text } as const;
    const source = noteDraftSource && { source: { kind: "chat" as const, id: noteDraftSource } };
    return oruDesktop.content.command(destination, { ...page, ...source });
  }

  async function save() {
    const reply = await call(() => contentReply(createPage));
    if (!reply?.ok) return;
    clearNoteDraft();
    openContentPage(destination, chosen?.name ?? "", id);
  }

  return (
    <FormDialog
      title={t("contentLibrary.saveAsPage")}
      size="wide"
      firm
      unsaved={isTyped}
      dismissLabel={t("common.close")}
      submitLabel={t("contentLibrary.saveAsPage")}
      busy={busy}
      locked={busy}
      invalid={!title.trim() || !isListed}
      failure={
        error || library?.ok === false
          ? t(contentErrorText(error && isFull(error) ? error : "storage", total), { total })
          : null
      }
      onSubmit={save}
      onClose={clearNoteDraft}
    >
      <Fields>
        <SelectField
          label={t("contentLibrary.destination")}
          value={destination}
          options={destinations}
          onChange={(next) => {
            reset();
            setDestination(next);
          }}
        />
        <Field
          label={t("workspaceContent.pageTitle")}
          placeholder={t("workspaceContent.pageTitle")}
          maxLength={MAX_TITLE_LENGTH}
          value={title}
          onChange={(event) => setTitle(event.target.value)}
          data-autofocus
        />
        <TextArea
          span="full"
          label={t("contentLibrary.captureBody")}
          rows={10}
          maxLength={MAX_BODY_BYTES}
          value={body}
          onChange={(event) => setBody(event.target.value)}
        />
      </Fields>
    </FormDialog>
  );
}
