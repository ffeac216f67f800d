/*
 * Has a colleague write to the records that a user has open in a form, and checks what becomes of
 * both. The colleague is a second sign-in that talks to the service directly, while the user goes
 * through the window. Most tests follow one path: type, let the colleague save, send, meet the
 * notice that somebody else came first, and send again. The table of forms runs that path through
 * one window; the tests after it take up single cases such as outages, attached files and entering
 * a refused item again.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { BriefState } from "@renderer/records/operations/brief-states";
import { initialValues } from "@renderer/travel/plan/trip-action-rules";
import type { TravelOperationsState, TripOperationState } from "@shared/records/zol-operations";
import { day } from "@test/stand-ins/hosted/seeds/days";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import type { HostedService } from "@test/support/hosted-service";
import { canHaveKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openTrip } from "./open-trip";

type Values = Record<string, unknown>;
type Target = readonly [kind: string, entity: string, id: string];

/**
 * This target, WORK and BRIEF name the same trip and differ only in the kind, which goes along
 * with each read and command.
 */
const TRIP: Target = ["trip", "trip", "trip-peru"];
const WORK: Target = ["travel-operations", "trip", "trip-peru"];
const CLIENT: Target = ["travel-operations", "client", "client-rivera"];
const BRIEF: Target = ["brief", "trip", "trip-peru"];

/** Somebody else who works on the same records; `values` are made from their state then. */
async function colleagueOf(service: HostedService) {
  const token = await service.signIn();
  // Any status but 200 fails the test here, so a colleague's change that was refused cannot pass
  // for one that was made.
  async function ask(path: string, body: object) {
    const reply = await service.send(`/api/v1/oru/zol/${path}`, body, token);
    expect(reply.status).toBe(200);
    return reply.json();
  }
  // Numbers the commands so that no two of one colleague share an id. The count starts anew with
  // each colleague, so two of them on one service would repeat it.
  let requests = 0;
  return async (...[[kind, entity, id], action, values]: Change) => {
    const target = { kind, reference: service.reference(entity, id) };
    // Read anew before each write: the command carries the revision and digest of this state, and
    // an earlier one would make the colleague's own change the outdated one.
    const state = await ask("workspace-read", target);
    const { revision, modelDigest } = state;
    const requestId = `colleague-${++requests}`;
    const command = { ...target, revision, modelDigest, requestId, action, values: values(state as never) };
    await ask("workspace-command", command);
  };
}

/**
 * The fee as it stands under its key. A save sends all of its fields, so a change to one is spread
 * over this.
 */
const fee = {
  key: "fee-peru-hours",
  description: "Help on the way",
  kind: "planning",
  basis: "hourly",
  amount: "",
  rate: "85",
  useDefault: false,
  estimatedHours: "",
  notes: "",
  installments: [],
};

/**
 * A function that takes one particular state can be assigned where the parameter is never, so one
 * list can hold changes that read different kinds of state. The price is that nothing checks
 * whether the target fits the function.
 */
type Change = [Target, action: string, values: (state: never) => Values];

interface Form {
  /** Leads to the button that opens it. */
  path: string[];
  /**
   * Text by the label of its field.
   */
  typed: Record<string, string>;
  /** What a colleague saves meanwhile: into a field that the user has typed into, and into another. */
  colleague: Change;
  /**
   * What the form must hold after the notice, by label. It goes over what was typed where both
   * name a field, as when a text now has the lines of both.
   */
  taken: Record<string, string>;
  /**
   * A part of the notice: for a field that both have changed, the colleague's text.
   */
  told: string;
}

/**
 * Finds the first row with that text. The assertion hides a missing one, and the caller then fails
 * when it takes the row apart.
 */
const rowOf = ({ data }: TravelOperationsState, entity: string, field: string, text: string) =>
  data.operations.records[entity]!.find((row) => row[field] === text)!;

/**
 * All cases run in this order on the same records, so what one of them saves is there for the
 * next. The names serve as messages when an expectation fails.
 */
const FORMS: Record<string, Form> = {
  "an item of the plan": {
    path: ["Plan", "Edit draft item"],
    typed: { "Client-facing description": "By the market" },
    colleague: [
      TRIP,
      "add-item",
      ({ data }: TripOperationState) => {
        const { changes } = data.orders.at(-1)!;
        // Finds the item by its title in the latest order. Its id goes along as itemId below, so
        // the command changes this item and does not add a second.
        const { id, details } = changes.find(({ title }) => title === "Cooking with Rosa")!;
        return {
          ...details,
          endDate: "",
          description: "With lunch",
          date: day(23),
          time: "10:00",
          itemId: id,
        };
      },
    ],
    taken: { Date: day(23), Time: "10:00", "Client-facing description": "By the market\nWith lunch" },
    told: "Client-facing description: With lunch",
  },
  "another time for a booking": {
    path: ["Plan", "Edit Valley Lodge"],
    typed: { "Plan brief or reason for change": "They land later." },
    colleague: [
      TRIP,
      "propose",
      () => {
        // The same reason and dates are expected again in the last test, which uses this change
        // too.
        const work = { reason: "The lodge asked.", workStart: day(1), workEnd: day(2) };
        return { itemId: "item-lodge", date: day(21), time: "16:30", ...work };
      },
    ],
    taken: {
      "Proposed service date": day(21),
      "Proposed service time": "16:30",
      "Plan brief or reason for change": "They land later.\nThe lodge asked.",
    },
    told: "Plan brief or reason for change: The lodge asked.",
  },
  "a decision": {
    path: ["Plan", "Decisions", "Resolve question"],
    typed: { "Chosen option": "Yes, for a day" },
    colleague: [
      WORK,
      "save-decision",
      (state: TravelOperationsState) => {
        // The decision is saved as open once more, under its own id. It is still a question that
        // the user's form can answer.
        const { id, question } = rowOf(state, "travel_decision", "status", "open");
        const texts = { question, choice: "No", decision_maker: "Luis", alternatives: "", rationale: "" };
        return { ...texts, status: "open", source: "", id };
      },
    ],
    taken: { "Decision-maker": "Luis" },
    told: "Chosen option: No",
  },
  "a fee": {
    path: ["Finance", "Fees & contract", "Edit Help on the way"],
    typed: { Description: "Help at any hour" },
    colleague: [
      TRIP,
      "save-fee",
      ({ setup }: TripOperationState) => ({
        setupRevision: setup!.revision,
        fee: { ...fee, description: "Help by phone" },
        removeId: null,
        reason: "",
      }),
    ],
    taken: { "Hourly rate · EUR": "85" },
    told: "Description: Help by phone",
  },
  "a schedule": {
    path: ["Finance", "Money", "Schedule"],
    typed: { Installment: "On signing" },
    colleague: [
      WORK,
      "schedule-obligation",
      (state: TravelOperationsState) => {
        const { id } = rowOf(state, "money_obligation", "name", "Valley Lodge");
        // In minor units: 45,050 is 450.50, which the form shows as 450.5. The parts add up to
        // 145,050 and fall due on days 0, 1 and 2, so the first one gives the two values expected
        // below.
        const parts = [45_050, 50_000, 50_000];
        return {
          obligation_id: id,
          installments: parts.map((amount_minor, at) => ({
            name: `Part ${at}`,
            due_date: day(at),
            amount_minor,
          })),
        };
      },
    ],
    taken: { Amount: "450.5", "Due date": day(0) },
    told: "Part 0: 450.5",
  },
  "a time entry": {
    path: ["Finance", "Time entries", "Edit time"],
    typed: { Notes: "She wants a window seat" },
    colleague: [
      WORK,
      "save-time",
      (state: TravelOperationsState) => {
        // The entry keeps its id, trip, date and title. Its new length of 10,800 seconds is 180
        // minutes, the number the form has to show.
        const { id, trip_id, date, title } = rowOf(state, "time_entry", "title", "Call with Ana");
        const work = { id, trip_id, date, title, activity: "planning", classification: "needs_review" };
        const rates = { currency: "EUR", rate_minor: null, internal_rate_minor: null };
        return { ...work, ...rates, duration_seconds: 10_800, notes: "Two calls" };
      },
    ],
    taken: { Minutes: "180", Notes: "She wants a window seat\nTwo calls" },
    told: "Notes: Two calls",
  },
  "a brief": {
    path: ["Overview", "Edit brief"],
    typed: { Background: "They know Lima." },
    colleague: [
      BRIEF,
      "save",
      ({ data }: BriefState) => ({
        sections: data.sections.map(({ label }) => ({ label, text: `${label}: theirs` })),
      }),
    ],
    // What two have written in one text stands there from both.
    taken: { Preferences: "Preferences: theirs", Background: "They know Lima.\nBackground: theirs" },
    told: "Preferences",
  },
  "a billing contact": {
    path: ["Rivera family", "Finance", "Update billing contact"],
    typed: { "Contact name": "Ana Rivera" },
    colleague: [
      CLIENT,
      "save-billing-contact",
      () => ({ client_id: "client-rivera", name: "Luis R.", email: "new@example.com", source: "Call" }),
    ],
    taken: { "Contact email": "new@example.com" },
    told: "Contact name: Luis R.",
  },
};

// The eight forms share one window and one service, hence the limit of five minutes. Each round
// must leave no dialog open, or the next could not reach its buttons.
test.runIf(canHaveKeyring)(
  "whatever the form, a colleague's change stands where the user has typed nothing, and is told where they have",
  async () => {
    const { service, page, pageErrors, main } = await openTrip();
    const dialog = page.getByRole("dialog");
    /** With or without the star of what has to be filled in. */
    const field = (label: string) => dialog.getByLabel(new RegExp(`^${label}( \\*)?$`)).first();
    const valuesOf = async (labels: string[]) =>
      Object.fromEntries(
        await Promise.all(labels.map(async (label) => [label, await field(label).inputValue()])),
      );
    const write = await colleagueOf(service);

    /** A form in several steps is sent by the last one. */
    async function send() {
      // Serves forms of one or two steps. Continue is clicked once at most, and has to be gone
      // before the submit button is looked for.
      const next = dialog.getByRole("button", { name: "Continue" });
      if (await next.isVisible()) {
        await next.click();
        await next.waitFor({ state: "detached" });
      }
      await dialog.locator("button[type=submit]").click();
    }

    for (const [form, { path, typed, colleague, taken, told }] of Object.entries(FORMS)) {
      for (const name of path) await main.getByRole("button", { name, exact: true }).first().click();
      for (const [label, text] of Object.entries(typed)) await field(label).fill(text);
      // Comes after the typing, so that the form was opened on the state before this change.
      await write(...colleague);
      // A form changes only with the notice that says so.
      await page.evaluate(() => window.dispatchEvent(new Event("focus")));
      // Brings the notice and saves nothing, even if the window has read the new state already.
      // Only the second sending, after the user could see what changed, is meant to go through.
      await send();
      const notice = dialog.getByText(/^Somebody else’s change came first/);
      await notice.waitFor();
      expect(await notice.innerText(), form).toContain(told);
      // The notice can appear at the last step while the fields to compare are on the one before.
      const back = dialog.getByRole("button", { name: "Previous" });
      if (await back.isVisible()) await back.click();
      // For the booking's new time, the reason typed as "They land later." must now have "The
      // lodge asked." on a second line, while the date and time that the user left alone are the
      // colleague's.
      expect(await valuesOf(Object.keys({ ...typed, ...taken })), form).toEqual({ ...typed, ...taken });
      await send();
      await dialog.waitFor({ state: "detached" });
    }
    expect(pageErrors).toEqual([]);
  },
  300_000,
);

test.runIf(canHaveKeyring)(
  "notes to which two have added a line keep both, and a field of one line stays as typed",
  async () => {
    const { service, page, pageErrors, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    await button("Rivera family").first().click();
    await button("Edit").first().click();
    const [notes, city] = [dialog.getByLabel("Notes", { exact: true }), dialog.getByLabel("City")];
    const before = await notes.inputValue();
    // Both lines are added to the same earlier text, so neither side has seen the other's.
    const withLine = (line: string) => `${before}\n${line}`;
    await notes.fill(withLine("Call after noon"));
    await city.fill("Porto");
    // Changes the record in the service itself, without a command of a colleague.
    await service.record("client", "client-rivera", { notes: withLine("Allergic to nuts"), city: "Braga" });
    await dialog.locator("button[type=submit]").click();
    await dialog.getByText(/^Somebody else’s change came first/).waitFor();
    const both = await notes.inputValue();
    // Leaves open which of the two lines comes first.
    expect(both.split("\n")).toEqual(expect.arrayContaining(["Call after noon", "Allergic to nuts"]));
    await dialog.locator("button[type=submit]").click();
    await dialog.waitFor({ state: "detached" });
    const { records } = await service.state();
    const client = records.find(({ id }) => id === "client-rivera");
    // Two cities cannot be joined in a field of one line, so the user's Porto stays and Braga is
    // not kept.
    expect(client?.values).toMatchObject({ notes: both, city: "Porto" });
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "an answer to what a colleague has just decided takes the place of theirs",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    await button("Decisions").click();
    await button("Resolve question").first().click();
    await dialog.getByLabel("Chosen option").fill("Yes, for a day");
    const write = await colleagueOf(service);
    // Unlike the case in the table, this closes the question while the user's answer is still
    // being typed.
    await write(WORK, "save-decision", (state: TravelOperationsState) => {
      const { id, question } = rowOf(state, "travel_decision", "status", "open");
      const texts = { question, choice: "No", decision_maker: "Luis", alternatives: "", rationale: "" };
      return { ...texts, status: "decided", source: "", id };
    });
    const save = dialog.locator("button[type=submit]");
    await save.click();
    await dialog.getByText(/^Somebody else’s change came first/).waitFor();
    // The user has not touched the status, so it follows the colleague's, and the second save
    // replaces a decision already made.
    expect(await dialog.getByLabel("Status").inputValue()).toBe("decided");
    await save.click();
    await dialog.waitFor({ state: "detached" });
    // Theirs stays in the history.
    await main.getByText("Yes, for a day").waitFor();
    await main.getByText("No", { exact: true }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);

const isTrain = ({ title }: { title: string }) => title === "Train to Tokyo";

/** At the form for a supplier's confirmation of a train, of which a colleague may write. */
async function confirmTrain() {
  const { service, page, pageErrors, main, button } = await openTrip();
  const dialog = page.getByRole("dialog");
  const write = await colleagueOf(service);
  // The form belongs to the trip to Japan, so the way leads through the list of trips.
  await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  await main.getByRole("button", { name: /^Rivera family · Kyoto · / }).click();
  for (const name of ["Plan", "Bookings"]) await button(name).click();
  await main.getByRole("button", { name: /Train to Tokyo/ }).click();
  await button("Record confirmation").click();
  await dialog.getByLabel(/^Confirmation number/).fill("IR-1");
  return {
    service,
    page,
    pageErrors,
    main,
    dialog,
    time: dialog.getByLabel("Supplier-confirmed time"),
    save: () => dialog.getByRole("button", { name: "Record confirmation" }).click(),
    // Tied to this one trip; the state is read again for each write, so a second write can build
    // on the first.
    write: (action: string, values: (state: TripOperationState) => Values) =>
      write(["trip", "trip", "trip-japan"], action, values),
  };
}

test.runIf(canHaveKeyring)(
  "a confirmation that only fits the plan as a colleague has changed it meanwhile can be saved",
  async () => {
    const { page, pageErrors, main, dialog, time, save, write } = await confirmTrain();
    await time.fill("12:00");
    // The time does not fit the plan as it stands, so the form refuses before anything is sent.
    await dialog.getByText(/^Cannot save/).waitFor();

    await write("propose", (initial) => {
      // Takes the item's present date along, so that the proposal moves only the time, to the
      // 12:00 already typed.
      const { id, date } = initial.observed.items.find(isTrain)!;
      return {
        ...initialValues({ initial, action: "propose", itemId: id }),
        date,
        time: "12:00",
        reason: "Full",
      };
    });
    // The last order is the one just proposed. Approving it is what puts the new time into the
    // plan.
    await write("approve", (initial) => ({
      ...initialValues({ initial, action: "approve", order: initial.data.orders.at(-1)! }),
    }));
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    // One click has to be enough: no notice is waited for, and the dialog must close.
    await save();
    await dialog.waitFor({ state: "detached" });
    await main.getByText("IR-1").waitFor();
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "who corrects the time of a confirmation is still told that a colleague has recorded one meanwhile",
  async () => {
    const { service, pageErrors, dialog, time, save, write } = await confirmTrain();
    await write("confirm", (initial) => {
      // The last order with a task for the train, as earlier ones may have one too.
      const order = initial.data.orders.findLast(({ tasks }) => tasks.some(isTrain))!;
      const task = order.tasks.find(isTrain)!;
      return { ...initialValues({ initial, action: "confirm", order, task }), reference: "IR-2" };
    });
    const planned = await time.inputValue();
    // The number of the last entry in the log. Asking for the log from there on leaves out the
    // reads made before the time is changed.
    const { n } = (await service.log()).at(-1)!;
    // Any other time will do: the change makes the window read the records again, and the wait
    // below ensures that it has asked.
    await time.fill("03:33");
    await expect
      .poll(async () => (await service.log(n)).map(({ path }) => path))
      .toContain("/api/v1/oru/zol/workspace-read");
    // The field now looks as it did at first. The colleague's confirmation must still be told, and
    // not be overwritten because the window already knows of it.
    await time.fill(planned);
    await save();
    await dialog.getByText(/^Somebody else’s change came first/).waitFor();
    await save();
    await dialog.waitFor({ state: "detached" });
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "a confirmation and a fee go on with all that was entered when a record under the trip was changed",
  async () => {
    const { service, fileDialog, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    const notice = dialog.getByText(/^Somebody else’s change came first/);
    const file = join(tempDir("files"), "Ticket.txt");
    writeFileSync(file, "Coach 4");

    await button("Bookings").click();
    await button("Open booking details for Train through the valley").click();
    await button("Record confirmation").first().click();
    fileDialog.answerWith({ stdout: `${file}\n` });
    await dialog.getByRole("button", { name: "Attach files" }).click();
    await dialog.getByText("Ticket.txt").waitFor();
    // Alters the booking under the open form. The attached file has to outlast the notice that
    // follows, without being chosen again.
    await service.record("trip_item", "item-rail", { confirmed_cost: 80 });
    const save = dialog.getByRole("button", { name: "Record confirmation" });
    await save.click();
    await notice.waitFor();
    await dialog.getByText("Ticket.txt").waitFor();
    await save.click();
    await dialog.waitFor({ state: "detached" });
    await main.getByText("Ticket.txt").first().waitFor();

    await button("Finance").click();
    await button("Fees & contract").click();
    await button("Edit Help on the way").click();
    await dialog.getByLabel("Description").fill("Help at any hour");
    await service.record("fee", "fee-peru-hours", { rate: 85 });
    await dialog.getByRole("button", { name: "Save fee" }).click();
    await notice.waitFor();
    // The next form is opened before the service has answered another read: the user's own change is nobody else's.
    await service.fault({ path: "/workspace-read", mode: "delay", ms: 20_000, times: 20 });
    // The answers to up to 20 reads are now held back for 20 seconds each, so what the page shows
    // next has to come from the answer to this save.
    await dialog.getByRole("button", { name: "Save fee" }).click();
    await dialog.waitFor({ state: "detached" });
    await button("Edit Help at any hour").click();
    await dialog.getByLabel("Description").fill("Help by day");
    // Saved at the first click, with no notice in between: had the window taken its own last save
    // for somebody else's, the dialog would stay open.
    await dialog.getByRole("button", { name: "Save fee" }).click();
    await dialog.waitFor({ state: "detached" });
    const { records } = await service.state();
    expect(records.find(({ id }) => id === "fee-peru-hours")?.values).toMatchObject({
      description: "Help by day",
      rate: 85,
    });
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "what was refused after an outage is shown as it was typed, and undoes nothing that others have written",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    // Signs in before the outage; its token has to be good after the restart as well.
    const write = await colleagueOf(service);
    await button("Finance").click();
    await button("Fees & contract").click();
    await button("Edit Help on the way").click();
    await dialog.getByLabel("Description").fill("Help at any hour");
    await dialog.getByLabel("Reason for change (optional)").fill("Ana asked for it.");
    // Stopped before the save, so this request cannot have been carried out.
    await service.kill();
    await dialog.getByRole("button", { name: "Save fee" }).click();
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    await service.restart();
    // Made between the outage and the second attempt, so the resumed request rests on a state that
    // has passed.
    await write(...FORMS["a fee"]!.colleague);

    await button("Resume request").click();
    await main.getByText(/^Not saved: Save fee/).waitFor();
    // The description and the reason may have other lines between them, which the pattern lets
    // through.
    await main.getByText(/Description: Help at any hour\n[\s\S]*Reason: Ana asked for it\./).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // Entering the old form again would put its description over the colleague's, so that is not
    // offered. The typed text is only shown, until the user puts it away.
    expect(await button("Enter again").count()).toBe(0);
    await main.getByText("Help by phone").waitFor();
    await button("Put away").click();
    await main.getByText("Help at any hour").waitFor({ state: "detached" });
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "an item that is entered again leaves the draft's reason and dates as a colleague has changed them",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    const write = await colleagueOf(service);
    await button("Add itinerary item").first().click();
    await dialog.getByRole("button", { name: /^Dining/ }).click();
    await dialog.getByLabel("Item name").fill("Late dinner");
    await dialog.getByLabel("Route leg").selectOption({ index: 1 });
    await dialog.getByRole("button", { name: "Continue" }).click();
    // Lost before the service acts on it, unlike an answer lost afterwards: the item does not
    // exist yet.
    await service.fault({ path: "/workspace-command", mode: "drop-before" });
    await dialog.locator("button[type=submit]").click();
    await dialog.getByText(/Your request will not be silently resubmitted/).waitFor();
    await page.keyboard.press("Escape");
    // Changes the draft's reason and its working dates while the user's item waits to be sent.
    await write(...FORMS["another time for a booking"]!.colleague);

    await button("Resume request").click();
    // An item that is new overwrites nobody's work, so here it can be entered again on the present
    // state.
    await button("Enter again").click();
    await main.getByText(/^Not saved/).waitFor({ state: "detached" });
    // The list of what is being sent names it, too, in a longer line.
    await main.getByText("Late dinner", { exact: true }).first().waitFor();
    const sent = (await service.log()).filter(({ path }) => path.endsWith("/workspace-command"));
    // The log has the colleague's command too, but the last one is the user's. Its name is what
    // was typed, while the reason and the dates of days 1 and 2 are the colleague's, not those the
    // form was opened with.
    expect(sent.at(-1)?.body).toMatchObject({
      action: "add-item",
      values: { name: "Late dinner", reason: "The lodge asked.", workStart: day(1), workEnd: day(2) },
    });
    expect(pageErrors).toEqual([]);
  },
);
