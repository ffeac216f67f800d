import { CommandResults } from "@renderer/commands/command-results";
import { FileResultLabel } from "@renderer/files/file-result-label";
import { cx } from "@renderer/kit/class-names";
import { OptionList, OptionRow } from "@renderer/kit/option-list";
import type { ReactNode } from "react";
import { createPortal } from "react-dom";
import { useTranslation } from "react-i18next";
import styles from "./completion-popup.module.css";
import type { Completions } from "./use-completions";

export function CompletionPopup({ completions }: { completions: Completions }) {
  const { t } = useTranslation();
  const { files, commands, list, selectMention, selectSlashCommand } = completions;

  if (files.length > 0) {
    return (
      <Popup hint={t("chat.mentionPopup.insertHint")}>
        <OptionList list={list} label={t("palette.sections.files")}>
          {files.map((result, index) => (
            <OptionRow key={result.path} list={list} index={index} onSelect={() => selectMention(result)}>
              <FileResultLabel result={result} />
            </OptionRow>
          ))}
        </OptionList>
      </Popup>
    );
  }
  if (commands.flat.length === 0) return null;
  return (
    <Popup hint={t("chat.commandPopup.selectHint")}>
      <OptionList list={list} label={t("commandGroups.commands")}>
        <CommandResults {...commands} list={list} onSelect={selectSlashCommand} />
      </OptionList>
    </Popup>
  );
}

/** Outside the composer, so that no scrolling pane cuts it off; its stylesheet ties it to the box. */
function Popup({ hint, children }: { hint: string; children: ReactNode }) {
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: a press on the hint must not take the focus from the box
    <div className={cx("popover", styles.completionPopup)} onMouseDown={(event) => event.preventDefault()}>
      {children}
      <p className="small quiet">{hint}</p>
    </div>,
    document.body,
  );
}
