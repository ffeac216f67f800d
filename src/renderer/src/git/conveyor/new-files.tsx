import { Checkbox } from "@renderer/kit/checkbox";
import { memo, useState } from "react";
import { useTranslation } from "react-i18next";
import { Virtualizer } from "virtua";

const FILE_ROW_PX = 32;

interface NewFilesProps {
  newFiles: readonly string[];
  chosenNewFiles: readonly string[];
  onToggle(path: string, checked: boolean): void;
}

/** There may be tens of thousands, so only those in sight are drawn, and not again for each key in the message. */
export const NewFiles = memo(function NewFiles({ newFiles, chosenNewFiles, onToggle }: NewFilesProps) {
  const { t } = useTranslation();
  const [focused, setFocused] = useState<number>();
  const chosen = new Set(chosenNewFiles);
  const leftOut = newFiles.length - chosen.size;
  return (
    <fieldset>
      <legend className="label">{t("conveyor.dialog.newFilesLabel")}</legend>
      <div className="scroll -mx-2 max-h-44">
        <Virtualizer
          data={newFiles}
          itemSize={FILE_ROW_PX}
          keepMounted={focused === undefined ? [] : [Math.min(focused, newFiles.length - 1)]}
        >
          {(path, index) => (
            // biome-ignore lint/a11y/noLabelWithoutControl: the box is an input
            <label key={path} className="row" onFocus={() => setFocused(index)}>
              <Checkbox checked={chosen.has(path)} onChange={(checked) => onToggle(path, checked)} />
              <span className="name cut">{path}</span>
            </label>
          )}
        </Virtualizer>
      </div>
      {leftOut > 0 && <p className="hint warn">{t("conveyor.dialog.newFilesLeftOut", { count: leftOut })}</p>}
    </fieldset>
  );
});
