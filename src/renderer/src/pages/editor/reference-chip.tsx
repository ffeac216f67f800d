/*
 * Draws a reference as a chip: a title to follow, a menu of options, and a preview below when it
 * is shown as a card or embedded. What useReference resolves decides the title, the preview and
 * which options are enabled. Choices in the menu don't change anything here: they go out through
 * update as a new reference, and the chip draws what comes back as its props. Its own state is
 * only whether the last copying failed.
 */
import { cx } from "@renderer/kit/class-names";
import { type ContextMenuItem, useContextMenu } from "@renderer/kit/context-menu";
import { IconButton } from "@renderer/kit/icon-button";
import { followReference, navigate, openReference, sourcePage } from "@renderer/references/follow-reference";
import { ReferenceExcerpt } from "@renderer/references/reference-excerpt";
import { UNRESOLVED_TEXTS, useReference } from "@renderer/references/use-reference";
import { copyText } from "@renderer/util/clipboard";
import { linkedTitle } from "@shared/content/readable-title";
import type { ReferenceResolution } from "@shared/content/types";
import { referenceURL, type ShownReference, zolRecordReference } from "@shared/content/workspace-references";
import type { Translate } from "@shared/i18n/translate";
import { referenceText } from "@shared/markdown/written-text";
import { Ellipsis, Link2 } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";

interface ReferenceChipProps {
  reference: ShownReference;
  editable: boolean;
  /**
   * Expects the complete reference, so the options spread the present one and replace a single
   * field.
   */
  update(changed: ShownReference): void;
}

type Ready = Extract<ReferenceResolution, { state: "ready" }>;

const FRAME =
  "my-1 inline-block w-full rounded-card border border-border px-3 pt-2 pb-3 align-top text-secondary";
const INLINE_HEAD = "inline-flex bg-wash align-[-0.0625rem]";

/** A link to other content inside a text. As a card or embedded, it also shows what it leads to. */
export function ReferenceChip({ reference, editable, update }: ReferenceChipProps) {
  const { t } = useTranslation();
  const resolved = useReference(reference);
  // Undefined both while there is no answer yet and when the answer is a failure. Only a failure
  // also gets a sentence beside the chip.
  const ready = resolved?.state === "ready" ? resolved : undefined;
  const [copyFailed, setCopyFailed] = useState(false);
  const isRecord = reference.authority === "zol";
  const isInline = reference.view === "inline";
  const found =
    ready && (isRecord ? linkedTitle({ ...ready, reference: zolRecordReference(reference) }) : ready.title);
  // A resolved title wins over the stored label, which may be older. The label stands in only for
  // local content that isn't ready. A record skips its label, and an empty title that was resolved
  // goes straight to the general word.
  const title = found || (!ready && !isRecord && reference.label) || t("contentReferences.reference");

  // Set after each attempt, so a copy that works takes the alert of an earlier one away.
  const copy = async () => setCopyFailed(!(await copyText(referenceURL(reference))));
  const items = optionItems({ reference, ready, editable, update, copy }, t);
  const { show, ContextMenuComponent } = useContextMenu(items);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the same menu opens by the button
    <span
      className={cx("select-none text-ui", !isInline && FRAME)}
      data-view={reference.view}
      data-reference={reference.itemId}
      contentEditable={false}
      onContextMenu={(event) => show(event, items)}
    >
      <span
        className={cx("h-5.5 max-w-full items-center rounded-chip", isInline ? INLINE_HEAD : "-mx-1.5 flex")}
      >
        <button
          type="button"
          className="lineup close h-full cursor-pointer rounded-chip pr-1 pl-1.5 font-medium text-tone hover:bg-wash"
          data-tooltip={t("contentReferences.preview")}
          onClick={(event) => followReference(reference, event.shiftKey)}
        >
          <Link2 className="icon tiny" />
          <span className="cut" data-names={referenceText(reference)}>
            {title}
          </span>
        </button>
        <IconButton
          icon={Ellipsis}
          className={cx("size-5.5 rounded-chip [&>.icon]:size-3", !isInline && "ml-auto")}
          label={t("contentReferences.referenceOptions")}
          onClick={(event) => show(event, items)}
        />
        {reference.revision > 0 && (
          <span className="small quiet whitespace-nowrap pr-1.5 pl-0.5">
            {t("changes.revision", { revision: reference.revision })}
          </span>
        )}
      </span>
      {resolved && resolved.state !== "ready" && <Note>{t(UNRESOLVED_TEXTS[resolved.state])}</Note>}
      {copyFailed && <Note role="alert">{t("contentReferences.copyFailed")}</Note>}
      {ready && !isInline && <Preview reference={reference} ready={ready} />}
      {ContextMenuComponent}
    </span>
  );
}

/** A sentence, which flows with the text around the chip. */
function Note({ role, children }: { role?: "alert"; children: string }) {
  // JSX drops a line break between elements, so the blank is written out to keep the sentence
  // apart from the chip.
  return (
    <>
      {" "}
      <span className="quiet text-small/5" role={role}>
        {children}
      </span>
    </>
  );
}

function Preview({ reference, ready }: { reference: ShownReference; ready: Ready }) {
  const { t } = useTranslation();
  // A record is called live whatever its revision is. Other content at revision 3 is called
  // pinned, at revision 0 saved.
  const source =
    reference.authority === "zol"
      ? t("zol.liveRead")
      : t(reference.revision > 0 ? "contentReferences.pinnedPreview" : "contentReferences.savedPreview");
  // A card cuts its excerpt off at 5.2 times the line height, while an embedded one scrolls beyond
  // its greater limit.
  const isCard = reference.view === "card";
  return (
    <>
      <span className="small quiet block">{[ready.workspaceName, source].join(" · ")}</span>
      <span
        className={cx("mt-1 block overflow-hidden", isCard ? "max-h-[5.2lh]" : "max-h-112 overflow-y-auto")}
      >
        <ReferenceExcerpt document={ready.document} body={ready.body} compact={isCard} />
      </span>
      {ready.truncated && <span className="small quiet block">{t("contentReferences.truncated")}</span>}
    </>
  );
}

interface OptionContext extends ReferenceChipProps {
  ready: Ready | undefined;
  copy(): unknown;
}

/**
 * What can't be done now stays in the list as disabled. Where the page isn't editable, this holds
 * for each entry that calls update, while preview and copying still work.
 */
function optionItems(
  { reference, ready, editable, update, copy }: OptionContext,
  t: Translate,
): ContextMenuItem[] {
  const isLocal = reference.authority !== "zol";
  // Revision 0 means that the reference follows the latest state; any other number holds it at
  // that revision.
  const isPinned = reference.revision !== 0;
  // Returns the action instead of running it, so building the list doesn't update anything.
  const setView = (view: ShownReference["view"]) => () => update({ ...reference, view });

  return [
    { id: "preview", label: t("zol.openBeside"), action: () => openReference(reference) },
    {
      id: "open-page",
      label: t("contentLibrary.openPage"),
      disabled: !sourcePage(reference, ready),
      action: () => ready && navigate(reference, ready),
    },
    { id: "copy", label: t("contentReferences.copyLink"), action: copy },
    { id: "inline", label: t("contentReferences.asLink"), disabled: !editable, action: setView("inline") },
    { id: "card", label: t("contentReferences.asCard"), disabled: !editable, action: setView("card") },
    {
      id: "embed",
      label: t("contentReferences.asEmbed"),
      disabled: !editable || reference.targetKind === "file",
      action: setView("embed"),
    },
    {
      id: "pin",
      label: t(isPinned ? "contentReferences.followLatest" : "contentReferences.pinRevision"),
      disabled: !editable || !isLocal || !ready,
      // Resolved at revision 7, a reference at 0 is pinned to 7, and choosing the entry again sets
      // it back to 0. Both ways need a ready answer, as the entry is disabled without one.
      action: () => isLocal && update({ ...reference, revision: isPinned ? 0 : (ready?.revision ?? 0) }),
    },
  ];
}
