import { Checkbox } from "@renderer/kit/checkbox";
import { memo } from "react";
import { useTranslation } from "react-i18next";

interface NewFilesProps {
  newFiles: readonly string[];
  chosenNewFiles: readonly string[];
  onToggle(path: string, checked: boolean): void;
}

/** There may be thousands, which must not be drawn again for each key in the message. */
export const NewFiles = memo(function NewFiles({ newFiles, chosenNewFiles, onToggle }: NewFilesProps) {
  const { t } = useTranslation();
  const chosen = new Set(chosenNewFiles);
  const leftOut = newFiles.length - chosen.size;
  return (
    <fieldset>
      <legend className="label">{t("conveyor.dialog.newFilesLabel")}</legend>
      <div className="scroll -mx-2 max-h-44">
        {newFiles.map((path) => (
          // biome-ignore lint/a11y/noLabelWithoutControl: the box is an input
          <label key={path} className="row">
            <Checkbox checked={chosen.has(path)} onChange={(checked) => onToggle(path, checked)} />
            <span className="name cut">{path}</span>
          </label>
        ))}
      </div>
      {leftOut > 0 && <p className="hint warn">{t("conveyor.dialog.newFilesLeftOut", { count: leftOut })}</p>}
    </fieldset>
  );
});
