/*
 * Installs a package from a typed spec. Enter and the button run the same function through one
 * attempt, which also gives the button its busy state.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { useAppStore } from "@renderer/store/app-store";
import { useAttempt } from "@renderer/util/use-attempt";
import { Download } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";

export function InstallBar() {
  const { t } = useTranslation();
  const [text, setText] = useState("");
  const { busy, attempt } = useAttempt();
  // Only the spec is trimmed; the raw text is kept for the comparison after the install.
  const spec = text.trim();

  async function install() {
    // The button is disabled without a spec, but Enter still gets here.
    if (!spec) return;
    // Should this reject, the field isn't cleared and the text can be corrected.
    await useAppStore.getState().installPackage(spec);
    // What was typed meanwhile is the next package.
    setText((current) => (current === text ? "" : current));
  }

  return (
    <div className="lineup">
      <Field
        short
        className="fill"
        aria-label={t("packages.installBar.label")}
        placeholder={t("packages.installBar.placeholder")}
        spellCheck={false}
        value={text}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => event.key === "Enter" && !isImeComposing(event) && attempt(install)}
      />
      <Button icon={Download} busy={busy} disabled={!spec} onClick={() => attempt(install)}>
        {t("common.install")}
      </Button>
    </div>
  );
}
