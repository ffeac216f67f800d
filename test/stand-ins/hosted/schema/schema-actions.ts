/*
 * Takes a change of the record schema from draft to release. prepare stores a draft, review
 * attaches the counts of what would be copied, and apply turns the two into the next release and
 * the current model; discard closes a draft instead. Each step names the revision it was built on
 * and is refused if the draft has moved. Proposals, releases and the grown model live in the
 * workspace's state, and releases are numbered from 1 without gaps.
 */
import { randomUUID } from "node:crypto";
import {
  type SchemaInput,
  type SchemaProposal,
  type SchemaRelease,
  type SchemaState,
  validSchemaInput,
} from "@shared/records/schema-proposals";
import type { ZolEntity } from "@shared/records/zol-model";
import { digestOf, writeOnce } from "../idempotency";
import { type GrownModel, modelOf } from "../model/model";
import { insist, insistCurrent, insistFound, Refusal } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { acceptAdditions, countBackfills, extendModel, runBackfills } from "./additions";

const stamp = () => ({ actor: ACCOUNT.label, at: new Date().toISOString() });

/** The model as a release describes it. */
const describe = ({ recordsId }: Workspace, entities: ZolEntity[]) => ({
  workspaceKey: recordsId,
  entities: entities.map(({ key, label, fields }) => ({ key, label, fields })),
});

/**
 * Keeps the earlier entry of a field that was there before. In release 2, "project.name" stays
 * introduced in 1, while a new "project.budget" gets 2 for both numbers.
 */
const provenanceOf = (entities: ZolEntity[], version: number, earlier: SchemaRelease["provenance"] = {}) =>
  Object.fromEntries(
    entities.flatMap(({ key, fields }) =>
      Object.keys(fields).map((field) => {
        const path = `${key}.${field}`;
        return [path, earlier[path] ?? { introduced: version, lastChanged: version }];
      }),
    ),
  );

/**
 * Computed from the model rather than stored, with a fixed time so that it reads the same on each
 * call.
 */
function firstRelease(workspace: Workspace): SchemaRelease {
  const { entities } = modelOf(workspace);
  const model = describe(workspace, entities);
  return {
    version: 1,
    digest: digestOf(model),
    sourceDigest: digestOf(model),
    title: "First model",
    actor: ACCOUNT.label,
    at: "2026-01-01T09:00:00.000Z",
    changes: [],
    backfills: [],
    model,
    provenance: provenanceOf(entities, 1),
  };
}

/**
 * Release 1 is either stored or computed, so the filter leaves it out of the stored ones to keep
 * it from appearing twice.
 */
const releasesOf = (workspace: Workspace): SchemaRelease[] => [
  workspace.state.get<SchemaRelease>("schema-release", "1") ?? firstRelease(workspace),
  ...workspace.state.all<SchemaRelease>("schema-release").filter(({ version }) => version > 1),
];

/**
 * The count is also the latest number, since apply adds releases one by one: the first and two
 * applied ones make 3.
 */
export const schemaVersionOf = (workspace: Workspace) => releasesOf(workspace).length;

function readState(workspace: Workspace, { version, proposalId }: SchemaInput<"state">): SchemaState {
  const releases = releasesOf(workspace);
  const current = releases.at(-1)!;
  const selected = version === undefined ? current : releases.find((each) => each.version === version);
  if (!selected) throw new Refusal(404, "schema-version-missing");
  const proposals = workspace.state.all<SchemaProposal>("schema-proposal");
  const proposal = proposals.find(({ id }) => id === proposalId);
  if (proposalId && !proposal) throw new Refusal(404, "schema-proposal-missing");
  return {
    current,
    selected,
    versions: releases.map(({ model: _model, provenance: _provenance, ...entry }) => entry),
    drafts: proposals.filter(({ status }) => status === "draft").slice(-20),
    ...(proposal && { proposal }),
  };
}

const store = (workspace: Workspace, proposal: SchemaProposal): SchemaProposal => {
  workspace.state.set("schema-proposal", proposal.id, proposal);
  return proposal;
};

/** The proposal, where nobody has changed, applied or discarded it since. */
function openProposal(
  { state }: Workspace,
  { id, revision, digest }: { id: string; revision: number; digest?: string },
) {
  const proposal = state.get<SchemaProposal>("schema-proposal", id);
  if (!proposal) throw new Refusal(404, "schema-proposal-missing");
  insistCurrent(proposal.status === "draft", "schema-proposal-closed");
  // Without a digest, as when a draft is prepared again, the revision alone decides.
  insistCurrent(
    proposal.revision === revision && (!digest || proposal.digest === digest),
    "schema-draft-changed",
  );
  return proposal;
}

/**
 * A first draft gets revision 1; preparing revision 3 again under its id stores 4. The proposal is
 * built anew and carries no review over, so a changed draft has to be reviewed again before it can
 * be applied.
 */
function prepare(workspace: Workspace, input: SchemaInput<"prepare">): SchemaProposal {
  insistCurrent(input.baseVersion === schemaVersionOf(workspace), "schema-version-changed");
  const { entities, changes } = extendModel(modelOf(workspace), acceptAdditions(input));
  insist(changes.length > 0, "invalid-schema-proposal");
  const { id = randomUUID(), revision = 0, baseVersion, title, rationale } = input;
  if (input.id) openProposal(workspace, { id, revision });
  // Keeps the input itself, because review and apply read the additions from it again.
  const content = { baseVersion, title, rationale, model: describe(workspace, entities), input, changes };
  return store(workspace, {
    id,
    revision: revision + 1,
    digest: digestOf([id, revision, content]),
    ...stamp(),
    ...content,
    status: "draft",
  });
}

/** Counts what the change would copy, and pins the approval to just that. */
function review(workspace: Workspace, selection: SchemaInput<"review">): SchemaProposal {
  const proposal = openProposal(workspace, selection);
  const backfills = countBackfills(workspace, acceptAdditions(proposal.input));
  // Ties the approval to the draft's content and to the counts. The time and actor stay out of the
  // digest, so reviewing again with nothing changed gives the same one. The proposal keeps its
  // revision and digest, too.
  const content = { draftDigest: proposal.digest, dataDigest: digestOf(backfills), backfills };
  return store(workspace, { ...proposal, review: { digest: digestOf(content), ...stamp(), ...content } });
}

function apply(workspace: Workspace, selection: SchemaInput<"apply">): SchemaProposal {
  const proposal = openProposal(workspace, selection);
  // Fails both without a review and when another review has replaced the one that was approved.
  insist(proposal.review?.digest === selection.reviewDigest, "schema-review-required");
  // Another proposal may have been applied since, and would have taken the version number this one
  // is about to use.
  insistCurrent(proposal.baseVersion === schemaVersionOf(workspace), "schema-version-changed");
  const additions = acceptAdditions(proposal.input);
  const backfills = countBackfills(workspace, additions);
  // Counts afresh: if a backfill would now copy 4 records where the review said 3, the approval no
  // longer holds.
  insistCurrent(digestOf(backfills) === proposal.review.dataDigest, "schema-data-changed");

  const releases = releasesOf(workspace);
  const { entities, queries, changes } = extendModel(modelOf(workspace), additions);
  const version = proposal.baseVersion + 1;
  const model = describe(workspace, entities);
  const release: SchemaRelease = {
    version,
    digest: digestOf(model),
    sourceDigest: releases[0]!.digest,
    title: proposal.title,
    ...stamp(),
    changes,
    backfills,
    model,
    provenance: provenanceOf(entities, version, releases.at(-1)!.provenance),
  };
  // Pins the first release, which is otherwise derived from the current model, before that model
  // is replaced below.
  workspace.state.set("schema-release", "1", releases[0]);
  workspace.state.set("schema-release", String(version), release);
  const grown: GrownModel = { version, members: { entities, queries } };
  // Comes before the backfills, as they may add rows to entities that only the grown model has.
  workspace.state.set("schema-model", "current", grown);
  runBackfills(workspace, additions);
  const receipt = { version, digest: release.digest, at: release.at, backfills };
  // The new status closes the proposal: openProposal refuses it from here on, so it can't be
  // applied twice.
  return store(workspace, { ...proposal, status: "applied", receipt });
}

/** The actions on the record schema, which only a server on the user's own machine offers. */
export function answerSchema(workspace: Workspace, path: string, body: unknown) {
  const action = path.slice("/schema/".length);
  const input = <Action extends Parameters<typeof validSchemaInput>[0]>(wanted: Action) => {
    insist(validSchemaInput(wanted, body), "invalid-schema-proposal");
    return body as SchemaInput<Action>;
  };
  // Functions, so that only the chosen action checks the body and runs. apply writes releases,
  // model, rows and proposal, and so needs a transaction around it.
  const actions: Record<string, () => unknown> = {
    state: () => readState(workspace, input("state")),
    prepare: () =>
      writeOnce(workspace.state, input("prepare").requestId, body, () =>
        prepare(workspace, input("prepare")),
      ),
    review: () => review(workspace, input("review")),
    apply: () => workspace.state.transaction(() => apply(workspace, input("apply"))),
    discard: () => store(workspace, { ...openProposal(workspace, input("discard")), status: "discarded" }),
  };
  // An action that isn't in the table answers 404.
  return insistFound(actions[action])();
}
