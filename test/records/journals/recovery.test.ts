/*
 * Puts each kind of write from WRITES through the same interruptions: faulty answers, a changed
 * model, the death of the host, and a change of connection or a sign-out while waiting. Each round
 * uses a request id of its own and ends by repeating the request, after which exactly one record
 * may exist. The loops over moments and waits do not know how many steps a write has. They go on
 * until a run ends without having been interrupted, so an added step is covered without a change
 * here.
 */
import { readFileSync } from "node:fs";
import { signIn } from "@test/support/hosted-connection";
import { type HostedService, startHostedService } from "@test/support/hosted-service";
import { describe, expect, test } from "vitest";
import { dieAt, during } from "./interruptions";
import { type Host, openPractice, type Practice } from "./practice";
import { WRITES } from "./writes";

const refuse = (status: number) => ({ mode: "refuse", status }) as const;

/** What the service or the network does to a request, the code that the user gets, and whether that settles it. */
const FAULTS = [
  [{ mode: "drop-before" }, "offline", false],
  [{ mode: "drop-after" }, "offline", false],
  [{ mode: "garbage" }, "offline", false],
  [{ mode: "empty" }, "offline", false],
  [{ mode: "foreign" }, "model-changed", false],
  [{ mode: "page" }, "offline", false],
  [refuse(429), "offline", false],
  [refuse(500), "offline", false],
  [refuse(403), "access-denied", false],
  [refuse(422), "invalid", true],
] as const;

const kinds = Object.keys(WRITES) as (keyof typeof WRITES)[];

describe.each(kinds)("A journaled write (%s)", (kind) => {
  // Each kind brings its own way to make an input, send it, list what is pending and count its
  // records, so the tests below name no particular service.
  const { path, hasPage, input: inputOf, send, pending, count } = WRITES[kind];

  const countAt = async ({ service }: Practice, requestId: string, workspace?: string) =>
    count((await service.state(workspace)).records, requestId);

  /** In the next run of the host, repeating the request leaves exactly one record, with its page, and nothing open. */
  async function recover(practice: Practice, input: object, requestId: string) {
    const host = practice.start();
    // The same input is sent again whatever happened before. It may be a first delivery, a
    // resumption or a repetition of something finished, and the outcome must be the same.
    const reply = await send(host, input);
    expect(await countAt(practice, requestId), requestId).toBe(1);
    expect(await pending(host), requestId).toEqual([]);
    if (!hasPage) return;
    const { recordId } = Object(reply).record.reference;
    // The filter goes by record, so a second page made for the same record would show up as an
    // extra entry and fail the comparison.
    const pages = (await host.pages()).filter(({ recordBinding }) => recordBinding?.recordId === recordId);
    expect(pages, requestId).toMatchObject([{ id: Object(reply).pageId }]);
  }

  test("is carried out once or plainly refused, whatever becomes of its answer", async () => {
    const practice = await openPractice();
    for (const [index, [fault, code, definitive]] of FAULTS.entries()) {
      const host = practice.start();
      // The mode alone is not unique, as four rows refuse. The index tells them apart, for example
      // "refuse-6" for status 429 and "refuse-9" for 422.
      const requestId = `${fault.mode}-${index}`;
      const input = await inputOf(practice, host, requestId);
      await practice.service.fault({ path, ...fault });
      await expect(send(host, input), requestId).rejects.toMatchObject({ code, definitive });
      // Pending requests are read by a newly started host, so they must have been written to disk
      // and not just remembered.
      const open = await pending(practice.start());
      expect(open, requestId).toMatchObject(definitive ? [] : [{ input }]);
      // The count is checked only for a settled refusal. Otherwise the record may exist already,
      // as after "drop-after", where the answer was lost and not the request.
      if (definitive) expect(await countAt(practice, requestId), requestId).toBe(0);
      // Even a settled request is sent again: its id is free once more and now leads to a record.
      await recover(practice, input, requestId);
    }
  });

  test("is given back to the user when it never arrived and the model has changed since", async () => {
    const practice = await openPractice();
    const host = practice.start();
    const input = await inputOf(practice, host, "request-1");
    await practice.service.fault({ path, mode: "drop-before" });
    await expect(send(host, input)).rejects.toThrow("offline");
    await practice.service.set({ model: { label: "Renamed" } });
    // The request never arrived and was made for the earlier model, so repeating it ends in a
    // definitive conflict. It leaves the journal, and no record exists.
    await expect(send(practice.start(), input)).rejects.toMatchObject({ code: "conflict", definitive: true });
    expect(await pending(practice.start())).toEqual([]);
    expect(await countAt(practice, "request-1")).toBe(0);
  });

  test("is carried out once when the host dies before or after any of its steps", async () => {
    const practice = await openPractice();
    // Each watched call has two moments, one before and one after it, so with calls in sequence
    // moment 3 lies after the second call. The loop ends with the first run that finishes alive.
    for (let moment = 0, outcome = "dead"; outcome === "dead"; moment++) {
      const requestId = `death-${moment}`;
      const input = await inputOf(practice, practice.start(), requestId);
      const { around, death } = dieAt(moment);
      // The dead host never settles its promise, so the race is needed to get on. An ordinary
      // rejection is not caught and fails the test.
      outcome = await Promise.race([send(practice.start(around), input).then(() => "finished"), death]);
      await recover(practice, input, requestId);
    }
  });

  /** Leaves the connection during one wait after the other, and comes back for the request. */
  async function leaveAtEachWait(
    practice: Practice,
    leave: (host: Host) => Promise<unknown>,
    checkAfterwards: (host: Host, requestId: string) => Promise<void>,
    comeBack: (host: Host) => Promise<unknown>,
  ) {
    for (let wait = 0, hasLeft = true; hasLeft; wait++) {
      const requestId = `wait-${wait}`;
      const input = await inputOf(practice, practice.start(), requestId);
      // The callback uses host, which is declared on the next line. It runs during send, when host
      // has its value.
      const { around, hasHappened } = during(wait, () => leave(host));
      const host = practice.start(around);
      const outcome = await send(host, input).catch((error: unknown) => error);
      // The last round goes by without leaving, because the write had fewer waits than that. It is
      // still recovered like the others.
      hasLeft = hasHappened();
      if (hasLeft) {
        // Only what was complete already may end well.
        if (outcome instanceof Error) expect(outcome, requestId).toMatchObject({ definitive: false });
        else expect(await countAt(practice, requestId), requestId).toBe(1);
        await checkAfterwards(host, requestId);
        // The right connection must be back before recover, which starts a new host and sends over
        // what it finds.
        await comeBack(host);
      }
      await recover(practice, input, requestId);
    }
  }

  test("never reaches other records that are connected while it waits", async () => {
    const practice = await openPractice({ isLocal: true });
    const other = await startHostedService();
    const connectTo = ({ credentialFile }: HostedService) => {
      const credential = readFileSync(credentialFile, "utf8");
      return ({ client }: Host) => client.connect("w", credential);
    };
    const checkOther = async (host: Host, requestId: string) => {
      expect(count((await other.state()).records, requestId), requestId).toBe(0);
      // While the other records are connected, the open request is not listed, so a pending
      // request belongs to the records it was made for and not to the workspace name.
      expect(await pending(host), requestId).toEqual([]);
    };
    await leaveAtEachWait(practice, connectTo(other), checkOther, connectTo(practice.service));
  });

  test("waits for the user who signs out meanwhile", async () => {
    const practice = await openPractice();
    // After signing out there are no other records to look at, so the check in between is empty
    // and the proof lies in the recovery after the new sign-in.
    await leaveAtEachWait(
      practice,
      ({ hosted }) => hosted.disconnect("w"),
      async () => {},
      ({ hosted }) => signIn(hosted, practice.service, "w"),
    );
  });
});
