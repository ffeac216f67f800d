/*
 * Lets a form collect evidence files through the desktop's picker, lists them and removes them
 * again. The list belongs to the parent: the component gets it as "files" and reports changes as a
 * whole new array through onChange. A pick runs through useCall, whose busy and error state drive
 * the button and the notice, while onBusy informs the surrounding dialog. A list that fails
 * validation ends like a failed pick and leaves the chosen files as they were.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { tellInput } from "@renderer/util/open-forms";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import { EVIDENCE_LIMITS, type EvidenceUpload, validEvidenceUploads } from "@shared/records/evidence-files";
import { Paperclip, X } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";

interface EvidencePickerProps {
  workspaceId: string;
  /** The trip that the files belong to. */
  reference: ZolReference;
  files: EvidenceUpload[];
  onChange(files: EvidenceUpload[]): void;
  /** While it's true, the dialog around it must not save. */
  onBusy(isBusy: boolean): void;
  context?: "contract";
  /** The files are added to those that a booking has already. */
  supplemental?: boolean;
}

/** Chooses the files that a form sends as evidence. Until then they are nowhere but in the form. */
export function EvidencePicker({
  workspaceId,
  reference,
  files,
  onChange,
  onBusy,
  context,
  supplemental,
}: EvidencePickerProps) {
  const { t } = useTranslation();
  const { busy, error, call } = useCall();
  const section = useRef<HTMLElement>(null);
  const attach = useFocusAfterBusy<HTMLButtonElement>(busy);
  // The function reads the button when it is called, because the ref is still empty during the
  // first render.
  useKeptFocus(section, () => attach.current);

  async function pick() {
    // Reported before the call starts, so that the dialog is held back while the picker is open.
    onBusy(true);
    const reply = await call(async () => {
      const picked = await oruDesktop.zol.pickEvidence(workspaceId, reference);
      if (!picked.ok) return picked;
      // Old and new files are checked together, as a pick that is valid alone may break the limits
      // in sum. "files" is the list from the render in which the pick began; the remove buttons
      // are disabled while busy, since a removal in between would be undone here.
      const all = [...files, ...picked.value];
      return validEvidenceUploads(all) ? { ok: true as const, value: all } : REFUSED;
    });
    if (!reply) return;
    // The parent gets the new list before onBusy(false), so saving isn't released with the old
    // one.
    if (reply.ok) onChange(reply.value);
    // A pick may succeed and add nothing; the length check keeps that from counting as input.
    if (reply.ok && reply.value.length > files.length) tellInput(section.current);
    onBusy(false);
  }

  // The contract hint wins, whatever "supplemental" says.
  function purpose() {
    if (context === "contract") return t("commercial.savedContractHint");
    return t(supplemental ? "bookingHistory.saveFilesHint" : "tripEvidence.savedWithConfirmation");
  }

  // Files are removed by index, not by name, because two may share one. The notice has the same
  // text for every error, so the code in REFUSED isn't shown.
  return (
    <section ref={section} data-span="full" className="grid gap-2" aria-label={t("tripEvidence.title")}>
      <Head of="group" title={t("tripEvidence.title")} line={t("tripEvidence.formats")} className="mb-0">
        <Button
          ref={attach}
          size="short"
          icon={Paperclip}
          disabled={busy || files.length >= EVIDENCE_LIMITS.count}
          onClick={pick}
        >
          {t(busy ? "tripEvidence.choosing" : "tripEvidence.attach")}
        </Button>
      </Head>
      {files.length > 0 && (
        <Items>
          {files.map(({ name }, index) => (
            <Item
              // The same file may be there twice.
              key={`${index}:${name}`}
              title={name}
              actions={
                <IconButton
                  icon={X}
                  label={t("tripEvidence.remove", { name })}
                  disabled={busy}
                  onClickCapture={ignoreSecondClick}
                  onClick={() => onChange(files.toSpliced(index, 1))}
                />
              }
            >
              <span className="small quiet">{t("tripEvidence.selected")}</span>
            </Item>
          ))}
        </Items>
      )}
      <p className="small quiet">{purpose()}</p>
      {error && <Notice variant="bad">{t("tripEvidence.pickError")}</Notice>}
    </section>
  );
}

/**
 * Has the shape of a failed reply, with "ok" narrowed to false so that the check in pick can tell
 * the two apart. It may stand below the component, because it is read when a pick runs, after the
 * module has loaded.
 */
const REFUSED = { ok: false as const, error: "invalid", definitive: false };
