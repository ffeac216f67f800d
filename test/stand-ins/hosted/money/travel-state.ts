/*
 * Builds the state of money, records and traveler material for one referenced record, or for the
 * workspace when the reference is null, and keeps the revision that goes with it. The revision is
 * a single counter for the workspace, so a raise made for one trip also outdates what was read of
 * another.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import type { TravelOperations } from "@shared/records/travel-operations";
import { modelOf } from "../model/model";
import { rowAt } from "../records/records";
import { insist } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { balancesOf } from "./balances";
import { flatten, tablesOf } from "./scope";
import { packSourceOf } from "./travel-pack";

/** Counts the operations on money, time and decisions, of the whole workspace. */
const readRevision = ({ state }: Workspace): number => state.get("travel-revision", "all") ?? 1;

/**
 * With nothing stored the revision reads as 1, so the first raise stores 2.
 */
export const raiseRevision = (workspace: Workspace) =>
  workspace.state.set("travel-revision", "all", readRevision(workspace) + 1);

export function travelState(workspace: Workspace, reference: ZolReference | null) {
  insist(modelOf(workspace).travelOperations === 1, "unsupported");
  // A null reference stays null, which also leaves pack null; only a trip gets one.
  const scope = reference && rowAt(workspace, reference);
  const tables = tablesOf(workspace, reference);
  const records = Object.entries(tables).map(([table, rows]) => [
    table,
    rows.map((row) => flatten(workspace, row)),
  ]);
  const operations: TravelOperations = {
    format: "travel-operations/1",
    actor: ACCOUNT.id,
    records: Object.fromEntries(records),
    money: balancesOf(tables),
    pack: scope?.entity === "trip" ? packSourceOf(workspace, scope) : null,
  };
  return { revision: readRevision(workspace), data: { operations } };
}
