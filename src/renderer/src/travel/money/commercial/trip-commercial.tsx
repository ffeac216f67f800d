/*
 * Puts a trip's contract, its fees and their history on one page, and decides which dialog is
 * open. Two pieces of state hold what is being worked on, and each dialog is mounted only while
 * its state is set, so it starts afresh every time. Contracts, fees and history are read from the
 * data prop. After a save the dialogs call refresh, and nothing here alters the data itself.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import { contractStatus, isFeeLocked, type TripFee } from "@shared/travel/trip-commercial";
import { type ReactNode, useState } from "react";
import { CommercialHistory } from "./commercial-history";
import { ContractDialog } from "./contract-dialog";
import { ContractSection } from "./contract-section";
import { FeeDialog } from "./fee-dialog";
import { FeeList } from "./fee-list";

interface TripCommercialProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  data: TripOperationState;
  refresh(): void;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
  /** What has been collected of a fee, shown under it. */
  renderCollection?(fee: TripFee): ReactNode;
}

/** A trip's contract and fees, with the history of both. */
export function TripCommercial({
  workspaceId,
  model,
  record,
  data,
  refresh,
  recovered,
  renderCollection,
}: TripCommercialProps) {
  // Both the open flag and the kind of event to add: null means that no contract dialog is shown.
  const [contract, setContract] = useState<ContractEvent["kind"] | null>(null);
  // Three cases: null is closed, "new" adds a fee, and a fee edits that one. "new" becomes null on
  // the way to FeeDialog, where null stands for adding, so the two meanings of null must not be
  // mixed up.
  const [fee, setFee] = useState<TripFee | "new" | null>(null);
  const { contractEvents, feeHistory } = data.data;
  // Passed to the contract section and the history as well as used by openFee. The result is
  // discarded, so callers don't wait for the navigation.
  const show = (reference: ZolReference, tab?: string) =>
    void openWorkspaceRecord(workspaceId, model.label ?? "", reference, tab);

  // The order of the tests matters. A fee managed by the ledger leads to the money tab of the trip
  // even if it is also locked. Another locked fee opens its own record, and only what remains
  // reaches the dialog for editing.
  function openFee(chosen: TripFee) {
    if (chosen.values.ledger_managed === true) show(record.reference, "money");
    else if (isFeeLocked(chosen)) show(chosen.reference);
    else setFee(chosen);
  }

  return (
    <div className="parts">
      <ContractSection events={contractEvents} onAdd={setContract} onRecord={show} />
      <FeeList
        model={model}
        fees={data.setup?.fees ?? []}
        canAdd={data.setup?.canFees ?? false}
        isNext={contractStatus(contractEvents) === "signed"}
        onAdd={() => setFee("new")}
        onOpen={openFee}
        renderCollection={renderCollection}
      />
      <CommercialHistory
        model={model}
        contractEvents={contractEvents}
        feeHistory={feeHistory}
        onRecord={show}
      />
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={data.reference} />}
      {contract && (
        <ContractDialog
          workspaceId={workspaceId}
          data={data}
          kind={contract}
          close={() => setContract(null)}
          saved={refresh}
        />
      )}
      {fee && (
        <FeeDialog
          workspaceId={workspaceId}
          model={model}
          record={record}
          data={data}
          fee={fee === "new" ? null : fee}
          close={() => setFee(null)}
          saved={refresh}
        />
      )}
    </div>
  );
}
