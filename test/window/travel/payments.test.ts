/*
 * Sends payments through a lost answer, a dead network, a killed application and a colleague's
 * earlier write, and checks the service's books each time. The helpers split the work: one opens
 * the finance view, one fills the form and leaves it unsent, one resumes the request and counts
 * the records. Finance must be showing before a payment is typed. Two sources are compared: the
 * service's log tells how often a payment was sent and with which request id, its records tell how
 * often it was booked.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { App } from "@test/support/app";
import type { HostedService } from "@test/support/hosted-service";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip, showTrip } from "./open-trip";

const PAYMENT = "Balance for the lodge";

interface SentOperation {
  requestId: string;
  action: string;
  values: Record<string, unknown>;
}

const parts = ({ page }: Pick<App, "page">) => ({
  main: page.getByRole("main"),
  dialog: page.getByRole("dialog"),
  resume: page.getByRole("main").getByRole("button", { name: "Resume request" }),
});

async function showMoney(app: Pick<App, "page">) {
  const { main } = parts(app);
  await main.getByRole("button", { name: "Finance", exact: true }).click();
  await main.getByRole("button", { name: "Record payment", exact: true }).first().waitFor();
}

/** Fills the payment in, and leaves the focus on the last field. */
async function typePayment(app: Pick<App, "page">, amount = "967.05") {
  const { main, dialog } = parts(app);
  await main.getByRole("button", { name: "Record payment", exact: true }).first().press("Enter");
  const typed = {
    Amount: amount,
    Description: PAYMENT,
    "How was it paid?": "Bank transfer",
    Source: "Bank statement",
    "Receipt number or link": "R-77",
  };
  // Entries come in the order written above, so the receipt field is filled last and keeps the
  // focus; callers can then submit with Enter from there.
  for (const [label, text] of Object.entries(typed))
    await dialog.getByLabel(label, { exact: true }).fill(text);
}

/** The payment stands once in the service's books, though it was sent twice in the same words. */
async function expectRecordedOnce(app: Pick<App, "page">, service: HostedService) {
  const { main, resume } = parts(app);
  await resume.press("Enter");
  await resume.waitFor({ state: "detached" });
  await main.getByText(PAYMENT).first().waitFor();
  const { records } = await service.state();
  const rows = records.filter(({ values }) => values.name === PAYMENT);
  // Fits the default amount alone: 967.05 is kept as 96,705 minor units. A second booking would
  // add a second element and fail the comparison.
  expect(rows.map(({ values }) => values.amount_minor)).toEqual([96_705]);
}

/**
 * Lists the payment commands that reached the service, including those whose answer was lost or
 * was a refusal, so there can be more of them than recorded payments.
 */
const sentPayments = async (service: HostedService) =>
  (await service.log())
    .filter(({ path }) => path.endsWith("/workspace-command"))
    .map(({ body }) => body as SentOperation)
    .filter(({ action }) => action === "record-payment");

test.runIf(canHaveKeyring)("a payment whose answer is lost is resumed, and recorded once", async () => {
  const { service, ...app } = await openTrip();
  await showMoney(app);
  await typePayment(app);
  const { dialog } = parts(app);

  // A wrong entry is corrected on the spot, and nothing goes out.
  await dialog.getByLabel("Amount", { exact: true }).fill("967.055");
  await app.page.keyboard.press("Enter");
  await dialog.getByText(/^Enter a positive amount with the correct currency precision/).waitFor();
  expect(await sentPayments(service)).toEqual([]);
  await dialog.getByLabel("Amount", { exact: true }).fill("967.05");
  expect(await seriousAccessibilityFaults(app.page)).toEqual([]);

  // Set after the rejected entry, right before sending, so that the payment is the command it
  // hits.
  await service.fault({ path: "/workspace-command", mode: "drop-after" });
  await app.page.keyboard.press("Enter");
  await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
  await app.page.keyboard.press("Escape");
  await expectRecordedOnce(app, service);
  const [first, second, ...more] = await sentPayments(service);
  // Equal bodies include the request id: resuming repeats the same request rather than making a
  // new one.
  expect(second).toEqual(first);
  expect(more).toEqual([]);
  expect(app.pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)("a payment outlasts a lost network with all that was typed", async () => {
  const { service, ...app } = await openTrip();
  await showMoney(app);
  await typePayment(app);
  const { dialog } = parts(app);
  await service.kill();
  await app.page.keyboard.press("Enter");
  await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
  // The view behind has read again meanwhile, and failed too.
  await app.page
    .getByRole("main")
    .getByText(/offline/i)
    .first()
    .waitFor();
  expect(await dialog.getByLabel("Description", { exact: true }).inputValue()).toBe(PAYMENT);

  await service.restart();
  await dialog.getByRole("button", { name: "Close" }).last().click();
  await expectRecordedOnce(app, service);
});

test.runIf(canHaveKeyring)("a payment outlasts the end of the application", async () => {
  const { service, ...app } = await openTrip();
  await showMoney(app);
  await typePayment(app);
  await service.fault({ path: "/workspace-command", mode: "delay", ms: 60_000 });
  await app.page.keyboard.press("Enter");
  // The request must be in the log before the kill, or the application could die without having
  // sent anything.
  await expect.poll(() => sentPayments(service)).toHaveLength(1);
  // SIGKILL can't be caught, so nothing can be stored on the way out; what is resumed later must
  // have been kept before.
  app.process.kill("SIGKILL");
  await app.exited;

  // The old page is gone with its process, so the trip and its finance view are opened again on
  // the new one, while the service runs on.
  const next = await app.restart();
  await showTrip(next.page);
  await showMoney(next);
  await expectRecordedOnce(next, service);
  const [first, second] = await sentPayments(service);
  expect(second).toEqual(first);
});

const amountsOf = async (service: HostedService) =>
  (await service.state()).records
    .filter(({ values }) => values.name === PAYMENT)
    .map(({ values }) => values.amount_minor);

test.runIf(canHaveKeyring)(
  "of two payments entered in one outage, the refused one is entered again",
  async () => {
    const { service, ...app } = await openTrip();
    const { main, dialog, resume } = parts(app);
    await showMoney(app);
    await service.kill();
    for (const amount of ["200", "300"]) {
      await typePayment(app, amount);
      await app.page.keyboard.press("Enter");
      await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
      await app.page.keyboard.press("Escape");
      await dialog.waitFor({ state: "detached" });
    }
    await service.restart();
    const open = (amount: string) => main.getByRole("status").filter({ hasText: `Payment of €${amount}` });
    await open("200.00").getByRole("button", { name: "Resume request" }).click();
    await open("200.00").waitFor({ state: "detached" });
    // Settling the 200 leaves the request for 300 alone, so the plain resume locator now finds
    // exactly one button.
    expect(await resume.count()).toBe(1);

    // A page from a proxy is no word about the payment.
    await service.fault({ path: "/workspace-command", mode: "page" });
    await resume.click();
    await main
      .getByText(/offline/i)
      .first()
      .waitFor();
    // The proxy's page left the request resumable; this second try gets the service's own answer,
    // which is a refusal.
    await resume.click();
    const refused = main.getByRole("alert").filter({ hasText: "Not saved: Payment of €300.00" });
    await refused.waitFor();
    // The refusal and its button must survive a reload, not just live in the page's memory.
    await app.page.reload();
    await showTrip(app.page);
    await showMoney(app);
    expect(await seriousAccessibilityFaults(app.page)).toEqual([]);
    await refused.getByRole("button", { name: "Enter again" }).click();
    await refused.waitFor({ state: "detached" });
    // Nothing is submitted by hand after "Enter again", yet 300 is booked as 30,000 beside the
    // 20,000 of the first payment.
    expect(await amountsOf(service)).toEqual([20_000, 30_000]);
    expect(app.pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "a payment stays typed when a colleague's entry came first, and one on another trip doesn't hold it up",
  async () => {
    const { service, ...app } = await openTrip();
    const { dialog } = parts(app);
    const token = await service.signIn();

    // Writes as another client with its own sign-in. It reads the trip first, because the command
    // carries the revision and model digest it was based on; the check for 200 makes sure the
    // write counted before the test goes on.
    async function colleagueAsks(trip: string, question: string) {
      const target = { kind: "travel-operations", reference: service.reference("trip", trip) };
      const state = await (await service.send("/api/v1/oru/zol/workspace-read", target, token)).json();
      const texts = { choice: "", decision_maker: "", alternatives: "", rationale: "", source: "" };
      const { revision, modelDigest } = state;
      const decision = {
        ...target,
        revision,
        modelDigest,
        requestId: `ben-${trip}`,
        action: "save-decision",
        values: { question, status: "open", ...texts },
      };
      const reply = await service.send("/api/v1/oru/zol/workspace-command", decision, token);
      expect(reply.status).toBe(200);
    }

    await showMoney(app);
    await typePayment(app);
    // Comes after the form was opened and filled, so the payment is sent from a state that is out
    // of date.
    await colleagueAsks("trip-peru", "Train or bus?");
    await app.page.keyboard.press("Enter");
    await dialog.getByText("Changed meanwhile: Train or bus?").waitFor();
    expect(await dialog.getByLabel("Amount", { exact: true }).inputValue()).toBe("967.05");
    await dialog.getByRole("button", { name: "Record payment" }).click();
    await dialog.waitFor({ state: "detached" });
    expect(await amountsOf(service)).toEqual([96_705]);

    await typePayment(app, "20");
    await colleagueAsks("trip-japan", "Which garden?");
    // Held a little too long, the key doesn't press the button that has the focus again.
    await app.page.keyboard.down("Enter");
    await dialog.waitFor({ state: "detached" });
    // A second down without an up is sent by Playwright as an auto-repeat of the held key.
    await app.page.keyboard.down("Enter");
    await app.page.keyboard.up("Enter");
    expect(await dialog.count()).toBe(0);
    expect(await amountsOf(service)).toEqual([96_705, 2_000]);

    const sent = await sentPayments(service);
    // Each payment went out twice with unchanged values, 967.05 as the first pair and 20 as the
    // second, but under four different ids: a try after a change is a new request, unlike a
    // resumed one.
    expect(sent[1]?.values).toEqual(sent[0]?.values);
    expect(sent[3]?.values).toEqual(sent[2]?.values);
    expect(new Set(sent.map(({ requestId }) => requestId)).size).toBe(4);
  },
);
