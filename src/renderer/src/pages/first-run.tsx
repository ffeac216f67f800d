import { Page } from "@renderer/kit/page";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "./snapshot-store";

interface ChoiceProps {
  title: string;
  description?: string;
  onChoose(): unknown;
}

function Choice({ title, description, onChoose }: ChoiceProps) {
  return (
    <button type="button" className="card" onClick={() => onChoose()}>
      <strong className="strong">{title}</strong>
      {description && <span className="quiet block">{description}</span>}
    </button>
  );
}

/** The choices for a workspace that has no content store yet, or one without its database. */
export function FirstRun({ snapshot, busy, canWrite, command, run }: ContentProps) {
  const { t } = useTranslation();
  const start = (starter: "blank" | "travel") => command({ type: "initialize", starter });
  const { isDatabaseLost, isDatabaseDamaged } = snapshot;
  const [title, description]: [TextKey, TextKey] = isDatabaseDamaged
    ? ["workspaceContent.databaseDamaged", "workspaceContent.databaseDamagedDescription"]
    : isDatabaseLost
      ? ["workspaceContent.databaseLost", "workspaceContent.databaseLostDescription"]
      : ["workspaceContent.welcome", "workspaceContent.welcomeDescription"];

  return (
    <Page variant="text" className="grid max-w-xl content-start gap-3 pt-16">
      <h1 className="greeting">{t(title)}</h1>
      <p className="read soft">{t(description)}</p>
      <fieldset className="mt-5 grid gap-3" disabled={busy || !canWrite}>
        {!isDatabaseLost && (
          <>
            <Choice
              title={t("workspaceContent.blank")}
              description={t("workspaceContent.blankDescription")}
              onChoose={() => start("blank")}
            />
            <Choice
              title={t("workspaceContent.travel")}
              description={t("workspaceContent.travelDescription")}
              onChoose={() => start("travel")}
            />
          </>
        )}
        {!snapshot.hosted && (
          <Choice
            title={t("workspaceContent.restore")}
            onChoose={() => run(() => oruDesktop.content.restore(snapshot.workspaceId))}
          />
        )}
      </fieldset>
      <p className="small quiet wrap-anywhere">{t("workspaceContent.storedAt", { path: snapshot.root })}</p>
    </Page>
  );
}
