/*
 * Gathers the less common tools around a blueprint: opening the import of another release, copying
 * the definition, listing saved versions and showing the stored content. Copying takes the
 * definition without the workspace's customizations, whereas the content shown at the end has them
 * laid over it.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { copyText } from "@renderer/util/clipboard";
import type { useCall } from "@renderer/util/use-call";
import type { BlueprintState } from "@shared/records/blueprint-state";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { definitionOf } from "./blueprint-operation";
import { effective } from "./effective";
import { formatted, JsonText } from "./json-text";

interface ReleaseToolsProps {
  blueprint: BlueprintState;
  /**
   * Blocks copying only; importing has its own condition in `updatable`.
   */
  busy: boolean;
  /**
   * False while the panel is locked or a change is pending, so a second change cannot be started
   * beside it.
   */
  updatable: boolean;
  /**
   * Handed down by the panel, so copying shares its busy state and its error message.
   */
  call: ReturnType<typeof useCall>["call"];
  onUpdate(): void;
}

/** What is rarely needed: another release, the earlier ones, and the blueprint as it is stored. */
export function ReleaseTools({ blueprint, busy, updatable, call, onUpdate }: ReleaseToolsProps) {
  const { t } = useTranslation();
  // Stays true after the first successful copy for as long as the component is mounted.
  const [copied, setCopied] = useState(false);
  // `history` does not include the active version, which is therefore added last in the list. Two
  // earlier versions and an active one give three lines, but an active one alone gives no list.
  const { active, history } = blueprint;

  async function copy() {
    // `copyText` answers with a plain truth value, which is turned into the result shape that
    // `call` works with.
    const reply = await call(async () =>
      (await copyText(formatted(definitionOf(blueprint))))
        ? { ok: true, value: null }
        : { ok: false, error: "storage" },
    );
    if (reply?.ok) setCopied(true);
  }

  return (
    <div>
      <Disclosure title={t("blueprint.releaseTools")}>
        <p className="soft mb-3">{t("blueprint.releaseToolsHint")}</p>
        <Toolbar>
          <Button disabled={!updatable} onClick={onUpdate}>
            {t("blueprint.importUpdate")}
          </Button>
          <Button disabled={busy} onClick={copy}>
            {t("blueprint.copyRelease")}
          </Button>
        </Toolbar>
        {copied && (
          <Notice variant="good" slim className="mt-3">
            {t("blueprint.copied")}
          </Notice>
        )}
      </Disclosure>
      {history.length > 0 && (
        <Disclosure title={t("blueprint.companyVersionHistory")}>
          <ol className="grid gap-1">
            {[...history, ...(active ? [active] : [])].map(({ definition, by, at }, index) => (
              <li key={index}>{[definition.label, definition.version, by, at].join(" · ")}</li>
            ))}
          </ol>
        </Disclosure>
      )}
      <Disclosure title={t("blueprint.contents")}>
        <p className="soft mb-3">{t("blueprint.contentBoundary")}</p>
        <JsonText value={effective(blueprint)} />
      </Disclosure>
    </div>
  );
}
