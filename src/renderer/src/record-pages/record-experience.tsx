import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { focusPlace } from "@renderer/kit/focus-place";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useWorkspaceContext } from "@renderer/navigation/workspace-context";
import { own } from "@renderer/records/display-value";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { RecordAwaited } from "@renderer/records/record-awaited";
import { useZolRead } from "@renderer/records/use-zol-read";
import { canCorrect, ZolCorrectionEditor } from "@renderer/records/zol-correction-editor";
import { ErrorTold, ReadErrorMessage } from "@renderer/records/zol-error-message";
import { TravelMoney } from "@renderer/travel/panels";
import { useTravelOperations } from "@renderer/travel/use-operations";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { type RefObject, useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { BookingLinks } from "./booking-links";
import { RecordCrumbs } from "./record-crumbs";
import { RecordHeader } from "./record-header";
import { RecordPanelView } from "./record-panel-view";
import { type RecordPageProps, type RecordSubject, recordSubject } from "./record-subject";
import { recordTabs, subjectTabLabel } from "./record-tabs";
import { RecordViewNavigation } from "./record-view-navigation";

interface RecordExperienceProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  reference: ZolReference;
  tab?: string;
  /** Where the page adds its steps to the crumbs of the window. */
  navigationRoot: HTMLElement | null;
}

/** The page of one hosted record. */
export function RecordExperience(props: RecordExperienceProps) {
  const { workspaceId, model, reference } = props;
  const read = useZolRead(workspaceId, zolIdentity(reference), () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  const { value, error, refresh } = read;
  const subject = value && recordSubject(model, value.record);
  const client = subject?.entity.key === "invoice" && own(subject.record.references, "client_id");
  if (client && model.travelOperations === 1)
    return <InvoicePage {...props} subject={subject} client={client.reference} error={error} />;
  if (subject) return <RecordPage {...props} subject={subject} error={error} />;
  return <RecordAwaited error={error} refresh={refresh} />;
}

/** Tells the rest of the window which record is on screen; never one that may be out of date. */
function useVisibleRecord(
  workspaceId: string,
  record: ZolRecord,
  title: string,
  entity: string,
  offline: boolean,
) {
  useEffect(() => {
    if (offline) return;
    const { setRecord } = useWorkspaceContext.getState();
    setRecord({ workspaceId, reference: record.reference, title, entity });
    return () => setRecord(null);
  }, [workspaceId, record, title, entity, offline]);
}

/** From a link in a record to another part of it, the keyboard goes on in that part, and not above the tabs. */
function useFocusInPart(identity: string): RefObject<HTMLDivElement | null> {
  const part = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const before = useContentNavigation.getState().history.at(-1)?.record;
    const wasHere = before && zolIdentity(before) === identity;
    if (wasHere && document.activeElement === document.body) focusPlace(part.current);
  }, [identity]);
  return part;
}

type RecordPageInput = RecordExperienceProps & { subject: RecordSubject; error: string | null };

/** Whether an invoice is paid, the ledger knows; its record goes on saying that it was sent. */
function InvoicePage({ client, ...page }: RecordPageInput & { client: ZolReference }) {
  const { workspaceId, model, subject } = page;
  const { reference, values } = subject.record;
  const { value, error } = useTravelOperations(workspaceId, model, client);
  const invoice = value?.data.operations.money.invoices.find(({ id }) => id === reference.recordId);
  const known = value || error ? values.status : null;
  const status = invoice?.status.replaceAll("_", " ") ?? known;
  const shown = { ...subject.record, values: { ...values, status } };
  return <RecordPage {...page} subject={{ ...subject, shown }} />;
}

function RecordPage({ workspaceId, name, subject, error, tab: requested, navigationRoot }: RecordPageInput) {
  const { t, i18n } = useTranslation();
  const { model, record, entity, kind, trip } = subject;
  const title = readableTripTitle(record, i18n.resolvedLanguage);
  const offline = error !== null;
  useVisibleRecord(workspaceId, record, title, entity.label, offline);

  const tabs = recordTabs(subject);
  const selected = tabs.find((tab) => tab === requested) ?? "overview";
  const page: RecordPageProps = {
    workspaceId,
    name,
    subject,
    title,
    offline,
    open: (reference, tab, bookingId) =>
      void openWorkspaceRecord(workspaceId, name, reference, tab, bookingId ? { bookingId } : undefined),
  };
  const identity = zolIdentity(record.reference);
  const part = useFocusInPart(identity);

  return (
    <div data-navigation-ready="true">
      {navigationRoot && <RecordCrumbs {...page} root={navigationRoot} />}
      <RecordHeader {...page} />
      {entity.editing && <OperationsRecovery workspaceId={workspaceId} reference={record.reference} />}
      <RecordViewNavigation
        tabs={tabs}
        selected={selected}
        kind={kind}
        label={(tab) => subjectTabLabel(subject, tab, t)}
        navigate={(tab) => page.open(record.reference, tab)}
      />
      {entity.key === "supplier" && model.travelOperations === 1 && (
        <TravelMoney
          workspaceId={workspaceId}
          model={model}
          reference={record.reference}
          recovered={!!entity.editing}
        />
      )}
      <div className="mb-3 empty:hidden">
        <ReadErrorMessage error={error} value={record} />
      </div>
      {selected === "overview" && canCorrect(model, record.reference) && (
        <ZolCorrectionEditor
          key={`${workspaceId} ${identity}`}
          workspaceId={workspaceId}
          record={record}
          offline={offline}
        />
      )}
      {trip && <BookingLinks {...page} trip={trip.reference} />}
      <div ref={part} className="outline-none">
        <ErrorTold error={error}>
          <RecordPanelView key={selected} {...page} tab={selected} />
        </ErrorTold>
      </div>
    </div>
  );
}
