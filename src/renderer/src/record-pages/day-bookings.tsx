/*
 * Shows the bookings that a query returns, a page at a time, each opening its record. Rows pass
 * from useQueryPages through a check against the model before they are drawn, and the same hook
 * supplies the error, the loading state and the paging controls.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { displayValue } from "@renderer/records/display-value";
import { PageSteps } from "@renderer/records/page-steps";
import { useQueryPages } from "@renderer/records/use-query-pages";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { zolIdentity } from "@shared/content/workspace-references";
import type { RecordQuery } from "@shared/records/record-query";
import { belongsToModel, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import { ChevronRight, Link } from "lucide-react";
import { useTranslation } from "react-i18next";

/**
 * Counts the rows asked for, before those foreign to the model are dropped, so a page can show
 * fewer than 20.
 */
const PAGE_SIZE = 20;

interface DayBookingsProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  query: RecordQuery;
}

/** The bookings of one day of a trip. */
export function DayBookings({ workspaceId, name, model, query }: DayBookingsProps) {
  const { t } = useTranslation();
  const { value, error, loading, pages } = useQueryPages(workspaceId, query, PAGE_SIZE);
  const experience = workspaceExperience(model);
  // Needed only to format the status and the kind. In a model that isn't of the travel kind the
  // bookings still show, with their titles alone.
  const entity = experience.kind === "travel" ? experience.bookings : undefined;
  // Undefined until a value is there, which is not the same as empty: the first allows the loading
  // message, the second brings up the one for no bookings. If 20 rows arrive and none belongs to
  // the model, the list counts as empty.
  const bookings = value?.rows.filter(({ reference }) => belongsToModel(model, reference));

  return (
    <>
      <ReadErrorMessage error={error} value={value} />
      {!bookings && loading && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {bookings?.length === 0 && <p className="small quiet">{t("workspaceHub.noBookings")}</p>}
      {bookings && bookings.length > 0 && (
        <Items>
          {bookings.map((booking) => (
            <Item
              key={zolIdentity(booking.reference)}
              icon={Link}
              title={booking.title}
              actions={
                <>
                  {entity && (
                    <Badge>{displayValue(booking, entity, "status") || t("workspaceHub.notSet")}</Badge>
                  )}
                  <ChevronRight className="icon tiny" />
                </>
              }
              onOpen={() => openWorkspaceRecord(workspaceId, name, booking.reference)}
            >
              {entity && <span className="small quiet">{displayValue(booking, entity, "kind")}</span>}
            </Item>
          ))}
        </Items>
      )}
      <PageSteps {...pages} />
    </>
  );
}
