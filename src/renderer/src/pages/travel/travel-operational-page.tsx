/*
 * Shows one section of a trip with live data from the trip's record. `TravelOperationalPage` reads
 * the record that the page's `operational` value refers to, keeps the last value for as long as a
 * form may hang on it, and draws a link to the record above the section. `SectionPanel` then picks
 * the panel by the section's name. What is hidden, kept or reported depends on both the read and
 * whether a form is open.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { LinkButton } from "@renderer/kit/button";
import { ShownTitle } from "@renderer/kit/head";
import { onDemand } from "@renderer/kit/on-demand";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ErrorTold, ReadErrorMessage } from "@renderer/records/zol-error-message";
import {
  TravelDecisions,
  TravelMoney,
  TravelPack,
  TravelTime,
  TripFees,
  TripOperations,
} from "@renderer/travel/panels";
import { isFormOpen } from "@renderer/util/open-forms";
import { useKeptValue } from "@renderer/util/use-kept-value";
import type { TravelSection } from "@shared/content/travel-section";
import { zolIdentity } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";

const TripPeople = onDemand(async () => (await import("@renderer/people/trip-people")).TripPeople);

interface TravelOperationalPageProps {
  workspaceId: string;
  model: ZolModel;
  /** What the page says it shows, and of which trip. */
  operational: TravelSection;
  /** Of the page. */
  title: string;
}

/** One side of a trip at work, above what is written about it. */
export function TravelOperationalPage({
  workspaceId,
  model,
  operational,
  title,
}: TravelOperationalPageProps) {
  const { t, i18n } = useTranslation();
  const { section, reference } = operational;
  // Record and model digest both go into the key, so another trip or a changed model asks for a
  // new read.
  const key = `section:${zolIdentity(reference)}:${model.modelDigest}`;
  const read = useZolRead(workspaceId, key, () => oruDesktop.zol.record(workspaceId, reference));
  // An error has two ways out: above the section while no form is open, and through `ErrorTold`
  // around the panel, which stays mounted once there is a value.
  const { error, loading } = read;
  // A form that is open in the section has to outlast a failed read, and one for a new model.
  const value = useKeptValue(read.value);
  // Only null hides the section; undefined does not. With a form open it stays in sight even after
  // null, so the user can go on typing.
  const isHidden = read.value === null && !isFormOpen();
  return (
    <>
      {!isFormOpen() && <ReadErrorMessage {...read} />}
      {!value && !error && (
        <div data-navigation-ready={!loading}>
          <Waiting>{t("workspaceHub.loading")}</Waiting>
        </div>
      )}
      {value && (
        // Out of sight after a refused read, it keeps what was typed into it.
        <div className="mb-8 grid grid-cols-[minmax(0,1fr)] gap-6" hidden={isHidden}>
          <LinkButton
            className="justify-self-start text-left"
            onClick={() => void openWorkspaceRecord(workspaceId, model.label ?? "", reference, "overview")}
          >
            {t("operational.context", { name: readableTripTitle(value.record, i18n.resolvedLanguage) })}
          </LinkButton>
          <ShownTitle value={title}>
            <ErrorTold error={error}>
              <SectionPanel workspaceId={workspaceId} model={model} record={value.record} section={section} />
            </ErrorTold>
          </ShownTitle>
        </div>
      )}
    </>
  );
}

interface SectionPanelProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  section: TravelSection["section"];
}

/**
 * Takes the trip's record as already read. Sections that need more than the record get it from
 * their own panel, so switching the section swaps the whole panel below the link.
 */
function SectionPanel({ workspaceId, model, record, section }: SectionPanelProps) {
  const { t } = useTranslation();
  // What most panels take. They get the reference alone, while fees and people are handed the
  // whole record.
  const panel = { workspaceId, model, reference: record.reference };
  switch (section) {
    case "itinerary":
      return <TripOperations {...panel} mode="itinerary" />;
    case "bookings":
      // Bookings add the money view below the operations only where the model's `travelOperations`
      // is exactly 1; with another value or none, the operations stand alone.
      return (
        <>
          <TripOperations {...panel} mode="bookings" />
          {model.travelOperations === 1 && <TravelMoney {...panel} view="money" />}
        </>
      );
    case "people": {
      // The panel needs the model's own query for participants. Where the model doesn't define it,
      // a message takes the place of the list and `TripPeople` is not mounted.
      const query = model.queries.find(({ id }) => id === "trip:related:participants");
      if (!query) return <p role="status">{t("operational.unsupported")}</p>;
      return <TripPeople workspaceId={workspaceId} model={model} record={record} query={query} />;
    }
    case "fees":
      return <TripFees workspaceId={workspaceId} model={model} record={record} />;
    // These four section names are also the names of the views, so the section is passed on as it
    // is: "budget" opens `view="budget"`. Renaming one side alone would break the match.
    case "money":
    case "invoices":
    case "payments":
    case "budget":
      return <TravelMoney {...panel} view={section} />;
    case "time":
      return <TravelTime {...panel} />;
    case "decisions":
      return <TravelDecisions {...panel} />;
    case "travel-pack":
      return <TravelPack {...panel} />;
    // The notes have no panel of their own here: a hint stands above the trip's operations in
    // "work" mode.
    case "advisor-notes":
      return (
        <>
          <p className="soft">{t("operational.notesHint")}</p>
          <TripOperations {...panel} mode="work" />
        </>
      );
  }
}
