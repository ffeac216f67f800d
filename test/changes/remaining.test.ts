/*
 * Follows approvals that stop half-way and checks that the rest can go on in a proposal of its
 * own, with no change written twice. Faults set on the service make an apply call fail or lose its
 * answer; the page's half then reads, retries or drafts the remaining groups. Two proposals share
 * out the groups: what has moved on is gone from the old one, and open outcomes stay there for a
 * retry. The first test opens several hosts on the same stored files, as after a restart.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { registerChangeProposalHandlers } from "@main/changes/change-handlers";
import { createHostChannels } from "@main/ipc/channels";
import type { IpcContext } from "@main/ipc/context";
import { sha256 } from "@main/util/digest";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createPage } from "@test/support/content-store";
import { createFakeShell } from "@test/support/fake-shell";
import { expect, it } from "vitest";
import { approvalOf, createReview, newClient, newPage } from "./review";

/** The page's half of a host that has just started, which fails with the code of a refusal. */
function openPage({ open }: Awaited<ReturnType<typeof createReview>>) {
  const shell = createFakeShell();
  registerChangeProposalHandlers(createHostChannels(shell.ipc) as IpcContext, open());
  const { changes } = shell.openPage().bridge;
  const answerOf = async <Value>(asked: Promise<IpcResult<Value>>) => {
    const reply = await asked;
    if (!reply.ok) throw new Error(reply.error);
    return reply.value;
  };
  return {
    // No ids means undefined, not an empty list, so approvalOf takes its default.
    approve: (proposal: ChangeProposal, ...groups: string[]) =>
      answerOf(changes.apply("ws", approvalOf(proposal, groups.length > 0 ? groups : undefined))),
    read: ({ id }: ChangeProposal) => answerOf(changes.read("ws", id)),
    list: () => answerOf(changes.list("ws")),
    // Needs a proposal with an approval and repeats its groups exactly, so a retry adds none.
    retry: ({ approval, id, revision, digest }: ChangeProposal) =>
      answerOf(changes.retry("ws", { id, revision, digest, groups: approval!.groups })),
    draftRemaining: ({ id, revision }: ChangeProposal) => answerOf(changes.remaining("ws", { id, revision })),
    draft: (title: string, groups: ChangeProposal["groups"]) =>
      answerOf(
        changes.prepare("ws", {
          title,
          groups: groups.map(({ id, title, changes }) => ({ id, title, dependsOn: [], changes })),
        }),
      ),
  };
}

const clientAndPage = (name: string) => [
  newClient(name, name),
  newPage(`${name}-page`, { recordFrom: name }),
];

const idsOf = ({ groups }: ChangeProposal) => groups.map(({ id }) => id);

it("writes each change once when the rest of a stopped approval goes on in a proposal of its own", async () => {
  const review = await createReview();
  const { draft, service, content, changes } = review;
  const proposal = await draft(clientAndPage("ana"), clientAndPage("ben"), clientAndPage("cleo"));
  // The fault hits the first apply call, which belongs to group-0. Its outcome stays open; group-1
  // is approved but not reached, and group-2 isn't approved.
  await service.fault({ path: "/changes/apply", mode: "drop-after" });
  const stopped = await openPage(review).approve(proposal, "group-0", "group-1");
  expect(stopped.status).toBe("unresolved");

  const file = join(
    review.services.directory,
    "reviewed-changes",
    sha256('"ws"'),
    `proposal-${stopped.id}.json`,
  );
  // Taken before the rest is drafted, to be put back afterwards: both files then hold group-1.
  const before = readFileSync(file);
  const rest = await openPage(review).draftRemaining(stopped);
  expect(idsOf(rest)).toEqual(["group-1", "group-2"]);
  expect(readFileSync(file, "utf8")).not.toContain("ben");
  // As a host leaves it that dies once the new one is written.
  writeFileSync(file, before);
  // Pressed again where the page still shows what was, and retried there.
  const page = openPage(review);
  await expect(page.draftRemaining(stopped)).rejects.toThrow("conflict");
  await expect(page.retry(stopped)).rejects.toThrow("conflict");
  // Reading notices that group-1 and group-2 live in the other proposal and cuts the groups and
  // the approval down to group-0.
  const left = await page.read(stopped);
  expect(left).toMatchObject({ approval: { groups: ["group-0"] }, groups: [{ id: "group-0" }] });
  expect((await page.list()).map(idsOf)).toContainEqual(["group-0"]);
  await expect(page.draftRemaining(left)).rejects.toThrow("conflict");

  expect(await page.approve(rest)).toMatchObject({ status: "applied" });
  // The retry settles group-0, whose client may already exist; the count below shows it isn't made
  // again.
  expect(await page.retry(left)).toMatchObject({ status: "applied" });
  await expect(openPage(review).draftRemaining(await changes.read("ws", left.id))).rejects.toThrow(
    "conflict",
  );
  const { records } = await service.state();
  for (const name of ["ana", "ben", "cleo"]) {
    expect(records.filter(({ values }) => values.name === name)).toHaveLength(1);
    expect(content.page(`${name}-page`).revision).toBe(1);
  }
});

it("leaves out what a retry carries out at the same moment", async () => {
  const review = await createReview();
  const proposal = await review.draft(clientAndPage("ana"), clientAndPage("ben"), clientAndPage("cleo"));
  const page = openPage(review);
  await review.service.fault({ path: "/changes/apply", mode: "drop-after" });
  const stopped = await page.approve(proposal, "group-0", "group-1");
  // The retry is started first and carries out group-1. The draft is asked for with the older
  // state, in which group-1 is still open, and must leave it out.
  const [retried, rest] = await Promise.all([page.retry(stopped), page.draftRemaining(stopped)]);
  expect(retried.groups.map(({ status }) => status)).toEqual(["applied", "applied", "drafted"]);
  expect(idsOf(rest)).toEqual(["group-2"]);
});

it("takes along what was refused for good, and leaves what waits for an open outcome", async () => {
  const review = await createReview();
  const { changes, draft, service } = review;
  const page = openPage(review);
  const refusing = { path: "/changes/apply", mode: "refuse", status: 422 } as const;
  const proposal = await draft([newPage("a")], clientAndPage("ben"), [newPage("c")]);
  // The first group has no record and doesn't meet the fault; it hits ben, and c isn't reached.
  await service.fault(refusing);
  const stopped = await page.approve(proposal);
  expect(stopped.groups.map(({ status }) => status)).toEqual(["applied", "unresolved", "drafted"]);
  const rest = await page.draftRemaining(stopped);
  expect(idsOf(rest)).toEqual(["group-1", "group-2"]);
  expect(await page.read(stopped)).toMatchObject({ status: "applied" });

  // The whole of it: the same proposal, drafted anew.
  await service.fault(refusing);
  // The refusal comes with the first group, so nothing of this proposal is applied and it needn't
  // be split. A new revision takes the place of a second proposal.
  const again = await page.draftRemaining(await page.approve(rest));
  expect(again).toMatchObject({ id: rest.id, revision: 2, status: "drafted" });
  expect(await page.approve(again)).toMatchObject({ status: "applied" });

  const group = (id: string, ...dependsOn: string[]) => ({
    id,
    title: id,
    dependsOn,
    changes: clientAndPage(id),
  });
  // first has the open outcome, so last, which depends on it, has to wait. between is needed by
  // last and stays with it, though it depends on nothing itself. That leaves free.
  const tied = await changes.prepare("ws", {
    title: "Tied",
    groups: [group("first"), group("free"), group("between"), group("last", "first", "between")],
  });
  await service.fault({ path: "/changes/apply", mode: "drop-before" });
  expect(idsOf(await page.draftRemaining(await page.approve(tied)))).toEqual(["free"]);
});

it("doesn't let a refused group that can't be drafted again keep the others back", async () => {
  const review = await createReview();
  const { draft, content } = review;
  const page = openPage(review);
  content.run(createPage("old"));
  const trash = { kind: "page", id: "t", action: "trash", pageId: "old" } as const;
  const proposal = await draft([newPage("a")], [trash], [newPage("c")]);
  // The page goes into the trash after the draft, so the drafted trashing can neither be applied
  // nor drafted again.
  content.run({ type: "trash-page", id: "old", expectedPages: [{ id: "old", revision: 1 }] });
  const stopped = await page.approve(proposal);
  expect(idsOf(await page.draftRemaining(stopped))).toEqual(["group-0", "group-2"]);
  // What can't move on stays in the old proposal.
  expect(idsOf(await page.read(stopped))).toEqual(["group-1"]);
});

it("knows the rest again that was drafted before proposals told where they come from", async () => {
  const review = await createReview();
  const page = openPage(review);
  const proposal = await review.draft(clientAndPage("ana"), clientAndPage("ben"));
  await review.service.fault({ path: "/changes/apply", mode: "drop-after" });
  const stopped = await page.approve(proposal);
  // This goes through prepare, which isn't told about the stopped proposal; title and groups are
  // all that connects the two.
  await page.draft(stopped.title, stopped.groups.slice(1));
  expect(idsOf(await page.read(stopped))).toEqual(["group-0"]);
});
