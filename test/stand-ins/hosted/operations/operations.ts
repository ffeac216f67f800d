/*
 * Reads and changes workspace states of several kinds through one form: a kind, a reference, a
 * revision and the content. contentOf and run each choose the module by kind, so a new kind needs
 * a branch in both. runOperation checks the input, the model and the revision, then runs the
 * action and reads the state again for the answer.
 */
import {
  type OperationInput,
  type OperationReadInput,
  validOperationInput,
  validOperationRead,
} from "@shared/records/zol-operations";
import { readBlueprint } from "../model/blueprint-releases";
import { modelOf } from "../model/model";
import { runTravelAction } from "../money/travel-actions";
import { travelState } from "../money/travel-state";
import { insistModel, rowAt } from "../records/records";
import { insist, insistCurrent } from "../refusal";
import type { Workspace } from "../service";
import { readPlanSummary, readPlanVersion } from "../trips/plan-reads";
import { runTripAction } from "../trips/trip-operations";
import { tripState } from "../trips/trip-state";
import { runBlueprintAction } from "./blueprint-actions";
import { readBrief, readDefaults, saveBrief, saveDefaults } from "./briefs";

/** What the state holds beside its name. */
function contentOf(workspace: Workspace, { kind, reference }: OperationReadInput) {
  if (kind === "trip") return tripState(workspace, rowAt(workspace, reference));
  if (kind === "brief") return readBrief(workspace, rowAt(workspace, reference));
  if (kind === "defaults") return readDefaults(workspace);
  if (kind === "blueprint") {
    // A model without blueprint management refuses both reading and changing, since a change reads
    // the state first.
    insist(modelOf(workspace).blueprintManagement, "unsupported");
    const blueprint = readBlueprint(workspace);
    return { revision: blueprint.revision, data: { blueprint } };
  }
  // A kind not named above ends here, as travel-operations does.
  return travelState(workspace, reference);
}

function readOperationState(workspace: Workspace, input: OperationReadInput) {
  const { kind, reference } = input;
  // The revision is taken out to become a string, the form in which runOperation compares it.
  const { revision, ...content } = contentOf(workspace, input);
  return { kind, reference, revision: String(revision), canManageDefaults: true, ...content };
}

function run(workspace: Workspace, { kind, reference, action, values }: OperationInput): void {
  if (kind === "trip") runTripAction(workspace, rowAt(workspace, reference), action, values);
  else if (kind === "blueprint") runBlueprintAction(workspace, action, values);
  else if (kind === "travel-operations") runTravelAction(workspace, reference, action, values);
  else {
    // Briefs and defaults know just one action, save.
    insist(action === "save", "unsupported");
    if (kind === "brief") saveBrief(workspace, rowAt(workspace, reference), values);
    else saveDefaults(workspace, values);
  }
}

/** One action on a state, built on the revision that was read. The answer is the state as it is then. */
export function runOperation(workspace: Workspace, body: unknown) {
  insist(validOperationInput(body));
  insistModel(workspace, body.modelDigest);
  // An action sent for revision 3 is refused once the state is at 4, so it cannot overwrite what
  // its sender has not seen.
  insistCurrent(body.revision === readOperationState(workspace, body).revision);
  run(workspace, body);
  // Read again, because the action may have raised the revision.
  return { ...readOperationState(workspace, body), requestId: body.requestId };
}

export function readWorkspace(workspace: Workspace, body: unknown) {
  // Object lets a null body pass to the checks below instead of failing while it is taken apart.
  const { kind, reference, version } = Object(body);
  if (kind === "travel-planning") return readPlanSummary(workspace, reference);
  if (kind === "travel-plan-version") return readPlanVersion(workspace, reference, version);
  insist(validOperationRead(body));
  return readOperationState(workspace, body);
}
