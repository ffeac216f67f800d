// @vitest-environment happy-dom

import { ReferencePicker } from "@renderer/creation/pickers/reference-picker";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen, waitFor } from "@testing-library/react";
import { useState } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { ok, refused, rowsReply, scriptRecords } from "../records/scripted-bridge";
import { CreationDialog } from "./creation-dialog";

const text = { type: "text", label: "Name" };
/**
 * The country is a meta field of the profile and the kind isn't, but both appear beside a place's
 * title in the results.
 */
const MODEL = recordModel([
  entityOf("place", {
    label: "Place",
    titleField: "name",
    fields: { name: text, kind: text, country: text, city: text },
    creation: { fields: ["name"], defaults: {} },
    profile: { metaFields: ["country"], detailFields: [] },
  }),
]);

const place = (id: string, values: ZolRecord["values"] = {}) =>
  tripRecord({ reference: recordReference("place", id), title: `The ${id}`, values, references: {} });

const input = () => screen.getByRole<HTMLInputElement>("combobox", { name: "Destination" });
const options = () => screen.queryAllByRole("option").map((option) => option.textContent);
/**
 * Focus stays in the input while the arrow keys move, so the active option is found through the id
 * that the input points to. Without one, the result is undefined.
 */
const active = () =>
  document.getElementById(input().getAttribute("aria-activedescendant") ?? "")?.textContent;
const status = () => screen.getByRole("status").textContent;
const press = (key: string) => act(async () => fireEvent.keyDown(input(), { key }));
const type = (value: string) => act(async () => fireEvent.change(input(), { target: { value } }));

/**
 * Mounts the picker in a form that owns the chosen id, as the picker is controlled. The id goes
 * into state and also to a spy, so tests can check both what is displayed and what was reported.
 * By default any record id can be read, and gives a place with a matching title.
 */
async function show(initial = "", members: Parameters<typeof scriptRecords>[2] = {}) {
  const { query } = scriptRecords(MODEL, [], {
    record: async (_id, { recordId }) => ok({ record: place(recordId) }) as never,
    pendingCreations: async () => ok([]),
    ...members,
  });
  const onChange = vi.fn();
  // Preventing the default keeps a submit from navigating, so just the call itself is counted.
  const onSubmit = vi.fn((event) => event.preventDefault());
  function Form() {
    const [value, setValue] = useState(initial);
    return (
      <form onSubmit={onSubmit}>
        <ReferencePicker
          id="destination"
          workspaceId="ws"
          model={MODEL}
          field={{ label: "Destination", entity: "place", required: true }}
          value={value}
          onChange={(id, title) => {
            setValue(id);
            onChange(id, title);
          }}
        />
        <button type="submit">Save</button>
      </form>
    );
  }
  await act(async () =>
    renderWithTexts(
      <>
        <Form />
        <CreationDialog />
      </>,
    ),
  );
  return { query, onChange, onSubmit };
}

afterEach(() => {
  cleanup();
  // One test uses fake timers. They are reset here, even if it fails, because the others wait in
  // real time.
  vi.useRealTimers();
});

test("the keyboard opens the list, reads on at its end, goes round and chooses", async () => {
  const { query, onChange } = await show();
  // Any offset above 0 gets the second page. The total of 3 against two rows tells the picker that
  // there is more to read.
  query.mockImplementation(async (_id, { offset }) =>
    offset
      ? rowsReply([place("c")], 3)
      : rowsReply([place("a", { country: "Japan", kind: "city" }), place("b")], 3),
  );
  expect(input().validationMessage).toBe("Choose Destination from the results.");
  await press("Enter");
  expect(query.mock.lastCall?.[1]).toMatchObject({ queryId: "place:all", search: "", offset: 0, limit: 20 });
  expect(options()).toEqual(["The aJapan · city", "The b"]);
  expect(status()).toBe("2 of 3 results");
  // Going up passes the start and lands on the last row loaded so far, not on the third one, which
  // hasn't been read.
  await press("ArrowUp");
  expect(active()).toBe("The b");
  // At the end of the loaded rows, this press only fetches the next page: there are now three
  // options, but the active one is still the second. The next press moves on, and one more goes
  // round to the first.
  await press("ArrowDown");
  expect([active(), options().length]).toEqual(["The b", 3]);
  await press("ArrowDown");
  expect(active()).toBe("The c");
  await press("ArrowDown");
  expect(active()).toBe("The aJapan · city");
  await press("Enter");
  expect(onChange.mock.calls).toEqual([["a", "The a"]]);
  expect([input().value, input().validationMessage, options().length]).toEqual(["The a", "", 0]);
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Clear Destination" })));
  expect(onChange.mock.lastCall).toEqual(["", undefined]);
  // The clear button goes away with the choice, so focus returns to the input and isn't lost.
  expect(document.activeElement).toBe(input());
});

test("what is called alike is told apart by its days", async () => {
  const { query } = await show();
  // Two stays share a title and get their start date added. The market has the same date as one of
  // them, but its title is unique, so no date is shown.
  const stay = (id: string, start_date: string, title = "The fair") => ({
    ...place(id, { start_date }),
    title,
  });
  query.mockImplementation(async () =>
    rowsReply([stay("a", "2027-09-01"), stay("b", "2027-09-20"), stay("c", "2027-09-20", "The market")]),
  );
  await press("Enter");
  expect(options()).toEqual(["The fairSep 1, 2027", "The fairSep 20, 2027", "The market"]);
});

test("a form isn't saved with the former choice while another one is only searched for, and asks once", async () => {
  const { onSubmit } = await show("a");
  const leave = () => act(async () => fireEvent.blur(input()));
  const save = () => act(async () => fireEvent.click(screen.getByRole("button", { name: "Save" })));
  // The text now differs from the choice "a" that the form still holds. Saving at this moment
  // would store a place the user was about to replace.
  await type("The b");
  await press("Tab");
  await leave();
  // On the way to another field, and back for a look.
  await leave();
  // Leaving restores the title of the former choice, but the field stays invalid, and a second
  // blur doesn't change that.
  expect([input().value, input().validationMessage]).toEqual([
    "The a",
    "Choose Destination from the results.",
  ]);
  // This attempt is stopped by the field's message. Leaving the field after it accepts the former
  // choice, so the second attempt goes through.
  await save();
  expect(onSubmit).not.toHaveBeenCalled();
  await leave();
  await save();
  expect([onSubmit.mock.calls.length, input().validationMessage]).toEqual([1, ""]);
  await type("The b");
  // Escape gives up the search on purpose, so the former choice is valid again without a refused
  // save.
  await press("Escape");
  expect(input().validationMessage).toBe("");
});

test("only a pause in typing asks, and a late reply to an older text is never shown", async () => {
  vi.useFakeTimers();
  const { query } = await show();
  // Replies are kept by search text, so the test can answer them in any order.
  const replies = new Map<string, (rows: ZolRecord[]) => void>();
  query.mockImplementation(
    (_id, { search = "" }) =>
      new Promise((resolve) => replies.set(search, (rows) => resolve(rowsReply(rows)))),
  );
  const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
  await type("k");
  // The search waits for 200 ms without typing. After 150 ms the next key starts the wait again,
  // so 300 ms pass in total without a request, and the next 50 ms complete the pause for "ky".
  await wait(150);
  await type("ky");
  await wait(150);
  expect(query).not.toHaveBeenCalled();
  await wait(50);
  await type("kyo ");
  await wait(200);
  // Nothing was asked for "k", and the blank after "kyo" was trimmed before sending.
  expect([...replies.keys()]).toEqual(["ky", "kyo"]);
  // The newer search is answered first. The older reply then arrives last and must not replace its
  // rows.
  await act(async () => replies.get("kyo")?.([place("Kyoto")]));
  await act(async () => replies.get("ky")?.([place("Kyiv")]));
  expect(options()).toEqual(["The Kyoto"]);
  await type("zzz");
  // The old options disappear as soon as the text changes, before the pause is over and before
  // anything is asked.
  expect([options(), status()]).toEqual([[], "Searching…"]);
  await wait(200);
  await act(async () => replies.get("zzz")?.([]));
  expect(status()).toBe("No matches for “zzz”. Try another name.");
});

test("a failed search can be tried again, and a choice that can't be read is kept", async () => {
  const { query } = await show("lost", { record: async () => refused("unavailable") });
  // The chosen record can't be read, so a neutral text stands for it and the id isn't discarded.
  expect(input().value).toBe("Selected record");
  // Only the first search fails; the implementation set below answers the retry.
  query.mockImplementationOnce(async () => refused("offline"));
  await act(async () => fireEvent.click(input()));
  expect(screen.getAllByRole("status")[0]?.textContent).toBe("Search unavailable");
  query.mockImplementation(async () => rowsReply([place("a")]));
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Try again" })));
  expect(options()).toEqual(["The a"]);
  await press("Escape");
  // Closing the list without choosing leaves the unreadable choice as it was.
  expect([options(), input().value]).toEqual([[], "Selected record"]);
});

test("a missing place is created under the name that was searched, and is then the choice", async () => {
  const create = vi.fn(async () => ok({ record: place("new"), pageId: null }));
  const { onChange, onSubmit } = await show("", { create });
  act(() => input().focus());
  await type("  Naoshima ");
  const add = await screen.findByRole("button", { name: "Create new destination" });
  // A simulated click doesn't move focus as a real one does. Focusing the button first gives the
  // input the blur it would get from a user, and the searched name must survive that.
  act(() => add.focus());
  await act(async () => fireEvent.click(add));
  const name = await screen.findByLabelText<HTMLInputElement>("Name");
  expect(name.value).toBe("Naoshima");
  await act(async () => fireEvent.submit(name.form!));
  // The new record is reported once, with its id and title, in the same way as a choice from the
  // list.
  await waitFor(() => expect(onChange.mock.calls).toEqual([["new", "The new"]]));
  expect(create.mock.lastCall).toMatchObject(["ws", { entity: "place", values: { name: "Naoshima" } }]);
  expect(input().value).toBe("The new");
  // Submitting the dialog's form must not save the form that the picker belongs to.
  expect(onSubmit).not.toHaveBeenCalled();
});
