/*
 * Draws the requests it is given as a card with one row for each, in the order they arrive, and
 * fetches nothing itself. A row's key comes from its record's reference, so that identity has to
 * be unique within the list. Opening a row turns the same reference into a content reference and
 * follows it. With no requests, a quiet line appears above an empty list.
 */
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { openReference } from "@renderer/references/follow-reference";
import { zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";
import type { FamilyWeek } from "./read-family-week";
import { StaleMark } from "./stale-mark";

/** What members of the household have asked for. */
export function RequestsCard({ requests }: Pick<FamilyWeek, "requests">) {
  const { t } = useTranslation();
  return (
    <section className="card" aria-label={t("family.requests")}>
      <Head title={t("family.requests")} />
      <p className="hint">{t("family.requestsHelp")}</p>
      {requests.length === 0 && <p className="quiet mt-2">{t("family.noRequests")}</p>}
      <Items className="mt-1">
        {requests.map((request) => (
          <Item
            key={zolIdentity(request.reference)}
            title={
              <>
                {request.title}
                <StaleMark of={request} />
              </>
            }
            onOpen={() => openReference(zolContentReference(request.reference))}
          />
        ))}
      </Items>
    </section>
  );
}
