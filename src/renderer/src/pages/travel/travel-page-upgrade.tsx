/*
 * Lets the user look over, and then start, the conversion of a trip's pages into live sections.
 * `sectionUpgrades` works out the plan from the trip's pages and the trashed sections; null ends
 * it without any output. Otherwise a short offer comes first, and the list with its button after a
 * click. The change itself is one `command` that covers the whole plan.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { notebookPages, trashedSections } from "@shared/content/record-owner";
import type { ContentPage } from "@shared/content/types";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { pagesWithDrafts } from "../draft-holders";
import type { ContentProps } from "../snapshot-store";
import { sectionUpgrades } from "./page-upgrade";

interface TravelPageUpgradeProps extends Pick<ContentProps, "snapshot" | "busy" | "command"> {
  /** The trip's. */
  page: ContentPage;
}

/** Offers the live pages that a trip doesn't have yet. They are added together, or not at all. */
export function TravelPageUpgrade({ snapshot, busy, command, page }: TravelPageUpgradeProps) {
  const { t } = useTranslation();
  const [reviewing, setReviewing] = useState(false);
  // The trip's own page is taken out by its id, so it can't be mistaken for a section or sent
  // along in `expectedPages`.
  const sectionPages = notebookPages(snapshot.pages, page.id).filter(({ id }) => id !== page.id);
  // Trashed sections are found through the record binding. Without one, none counts as trashed,
  // and a missing section is offered as new.
  const trashed = page.recordBinding ? trashedSections(snapshot.pages, page.recordBinding) : [];
  const upgrades = sectionUpgrades(sectionPages, trashed);
  if (!upgrades) return null;
  if (!reviewing)
    return (
      <Head className="mb-8" title={t("operational.upgrade")} line={t("operational.upgradeHint")}>
        <Button onClick={() => setReviewing(true)}>{t("operational.upgradeReview")}</Button>
      </Head>
    );

  const withDrafts = pagesWithDrafts(snapshot);
  // One page is enough to block the whole upgrade, if its file isn't "ready" or it holds a draft,
  // even when the plan leaves that page as it is.
  const isBlocked = sectionPages.some(
    ({ id, fileState }) => fileState !== "ready" || withDrafts.includes(id),
  );
  // The revisions are those of the snapshot the list was drawn from, so the command tells which
  // state the user agreed to.
  const apply = () =>
    command({
      type: "prepare-operational-pages",
      id: page.id,
      expectedRevision: page.revision,
      expectedPages: sectionPages.map(({ id, revision }) => ({ id, revision })),
      // Another view may have begun a draft since this one was drawn.
      protectedPageIds: pagesWithDrafts(snapshot),
    });
  return (
    <section className="mb-8">
      <Head title={t("operational.upgrade")} line={t("operational.upgradeHint")} />
      <ul className="mb-3 grid gap-1">
        {upgrades.map(({ role, page: kept, underMoney }) => (
          <li key={role}>
            {kept?.title ?? t(`operational.${role}`)}
            <span className="quiet">
              {" · "}
              {t(kept ? "operational.preserved" : "operational.newPage")}
              {underMoney && ` → ${t("operational.money")}`}
            </span>
          </li>
        ))}
      </ul>
      {isBlocked && (
        <p className="warn mb-3" role="status">
          {t("operational.upgradeBlocked")}
        </p>
      )}
      <Button disabled={busy || isBlocked} onClick={apply}>
        {t("operational.upgradeApply")}
      </Button>
    </section>
  );
}
