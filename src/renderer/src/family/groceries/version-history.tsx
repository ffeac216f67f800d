/*
 * Shows a week's accepted versions and, above them, what has changed since acceptance. The summary
 * compares items through `changesSinceAccepted`, while each version shows its own stored draft
 * without comparing it to another. A week without versions gets only the heading with a count of
 * 0.
 */
import type { GroceryVersion, GroceryWeek } from "@morlex/planning";
import { Disclosure } from "@renderer/kit/disclosure";
import { localTime } from "@renderer/util/local-time";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { amountOf } from "./grocery-labels";
import { changesSinceAccepted } from "./week-view";

export function VersionHistory({ week }: { week: GroceryWeek }) {
  const { t } = useTranslation();
  const { versions } = week;
  return (
    <Disclosure title={t("groceries.versions", { count: versions.length })}>
      {versions.length > 0 && <ChangeSummary week={week} />}
      {versions.map((version) => (
        <Version key={version.number} {...version} />
      ))}
    </Disclosure>
  );
}

function ChangeSummary({ week }: { week: GroceryWeek }) {
  const { t } = useTranslation();
  // An added item has no `before` and a removed one no `after`, so the name is taken from
  // whichever is there. The caller leaves this summary out until there is a version to compare
  // with.
  const { items, contextChanges } = changesSinceAccepted(week);
  return (
    <div className="mb-2">
      <p>{t("groceries.changesSummary", { items: items.length, contextChanges })}</p>
      <ul>
        {items.map(({ id, before, after }) => (
          <li key={id}>{`${(before ?? after)?.name}: ${amountOf(before)} → ${amountOf(after)}`}</li>
        ))}
      </ul>
    </div>
  );
}

/**
 * The version's fields arrive as separate props, and `memo` compares them one by one. A new
 * version object with the same `draft` inside therefore doesn't render its items again.
 */
const Version = memo(function Version({ number, actor, acceptedAt, draft }: GroceryVersion) {
  const { t, i18n } = useTranslation();
  const { context, notes, items } = draft;
  const title = [t("groceries.acceptedVersion", { number }), actor, localTime(acceptedAt, i18n.language)];
  return (
    <Disclosure variant="plain" title={title.join(" · ")}>
      <p className="quiet">{[context.reason, notes].filter(Boolean).join(" · ")}</p>
      <ul>
        {items.map((item) => (
          <li key={item.id}>{`${item.name} — ${amountOf(item)}`}</li>
        ))}
      </ul>
    </Disclosure>
  );
});
