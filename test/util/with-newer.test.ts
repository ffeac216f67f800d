import { withNewer, withNewerLines } from "@renderer/util/with-newer";
import { expect, test } from "vitest";

const trip = {
  title: "Lake",
  notes: "old",
  travelers: [{ personId: "ada", role: "guest" }],
  days: [
    { day: 1, items: [{ id: "walk", title: "Walk" }] },
    { day: 2, items: [{ id: "boat", title: "Boat" }] },
  ],
  labels: ["summer", "family"],
};

test.each([
  ["an untouched field takes the newer value", {}, { title: "Sea" }, { title: "Sea" }],
  ["a touched one stays", { title: "Hills" }, { notes: "new" }, { title: "Hills", notes: "new" }],
  ["also against another change of the same", { title: "Hills" }, { title: "Sea" }, { title: "Hills" }],
  ["an emptied one stays empty", { notes: "" }, { notes: "new", title: "Sea" }, { notes: "", title: "Sea" }],
  [
    "rows are merged field by field, by their id",
    {
      travelers: [
        { personId: "bob", role: "guest" },
        { personId: "ada", role: "organizer" },
      ],
    },
    { travelers: [{ personId: "ada", role: "guest", seat: "4A" }] },
    {
      travelers: [
        { personId: "bob", role: "guest" },
        { personId: "ada", role: "organizer", seat: "4A" },
      ],
    },
  ],
  [
    "lists in rows, too, and both keep what they added to the same new row",
    { days: [...trip.days, { day: 3, items: [{ id: "mine", title: "Mine" }] }] },
    { days: [trip.days[0], { day: 3, items: [{ id: "theirs", title: "Theirs" }] }] },
    {
      days: [
        trip.days[0],
        {
          day: 3,
          items: [
            { id: "mine", title: "Mine" },
            { id: "theirs", title: "Theirs" },
          ],
        },
      ],
    },
  ],
  [
    "a row that went elsewhere stays with what the user wrote into it",
    { days: [trip.days[0], { day: 2, items: [{ id: "boat", title: "Big boat" }] }] },
    { days: [trip.days[0]] },
    { days: [trip.days[0], { day: 2, items: [{ id: "boat", title: "Big boat" }] }] },
  ],
  [
    "a choice of several keeps what either added, without what either took out",
    { labels: ["family", "lake"] },
    { labels: ["summer", "family", "2027"] },
    { labels: ["family", "lake", "2027"] },
  ],
])("%s", (_name, edits, news, merged) => {
  const result = withNewer<object>(
    trip,
    { ...trip, ...edits },
    { ...trip, ...news },
    {
      idKeys: ["id", "personId", "day"],
    },
  );
  expect(result).toEqual({ ...trip, ...merged });
});

test("rows without an id are matched by place, and rows that both added both stay", () => {
  const paid = (amount: string, due = "") => ({ amount, due });
  const opened = [paid("100"), paid("200")];
  const edited = [paid("150"), paid("200"), paid("1")];
  const newer = [paid("100", "May"), paid("250"), paid("2")];
  const merged = withNewer(opened, edited, newer);
  expect(merged.slice(0, 2)).toEqual([paid("150", "May"), paid("250")]);
  expect(merged.slice(2)).toHaveLength(2);
  expect(merged).toEqual(expect.arrayContaining([paid("1"), paid("2")]));
});

test.each([
  [
    "a line of each",
    "Premium 300",
    "Premium 320",
    "Premium 300\nDeductible 500",
    "Premium 320\nDeductible 500",
  ],
  ["the first line of each", "", "Call Max", "Paid", "Call Max\nPaid"],
  [
    "the next line of each",
    "Premium 300\n",
    "Premium 300\nCall Max",
    "Premium 300\nPaid",
    "Premium 300\nCall Max\nPaid",
  ],
  ["the order of the lines", "a 1\nb 1\nc 1", "a 1\nb 2\nc 1", "a 1\nb 1\nc 3", "a 1\nb 2\nc 3"],
  [
    "the user's version of the same line",
    "Premium 300",
    "Premium 320",
    "Premium 310\nPaid",
    "Premium 320\nPaid",
  ],
  [
    "another one than a change of blanks",
    "Premium 300\nCall\nPaid",
    "Premium 300 \nCall \nPaid\n",
    "Premium 310\nPaid",
    "Premium 310\nPaid\n",
  ],
  [
    "what each has put in place of a line",
    "Call Max\nPaid",
    "By train\nPaid",
    "No nuts\nPaid",
    "By train\nNo nuts\nPaid",
  ],
  ["what each has added to one line", "Premium 300", "Premium 320", "Premium 300, paid", "Premium 320, paid"],
  [
    "what each has added to one line, also without a blank",
    "李明：怕坐船",
    "李明：怕坐船，吃素",
    "李明：怕坐船；王芳：迟到",
    "李明：怕坐船，吃素；王芳：迟到",
  ],
  [
    "both lines where one goes on with what the other has changed",
    "Paid\nCall Max",
    "Paid\nCall Tom",
    "Paid\nCall Max on Friday",
    "Paid\nCall Tom\nCall Max on Friday",
  ],
  [
    "both lines where each has corrected another word, and nobody can tell whether that goes together",
    "Costs about 300",
    "Costs 300",
    "Costs about 350",
    "Costs 300\nCosts about 350",
  ],
  [
    "people as one has sorted them, with what the other has added to one of them",
    "Leo: 3 bags; Lee: 2 bags; Kim: well",
    "Lee: 2 bags; Leo: 3 bags; Kim: well",
    "Leo: 3 bags; Lee: 2 bags, no nuts; Kim: well",
    "Lee: 2 bags, no nuts; Leo: 3 bags; Kim: well",
  ],
  [
    "both lines where one has taken out a person and the other has added to that one",
    "Ana: vegan. Luis: no fish.",
    "Ana: vegan.",
    "Ana: vegan. Luis: no fish, no nuts.",
    "Ana: vegan.\nAna: vegan. Luis: no fish, no nuts.",
  ],
  [
    "a list without what one has taken out, and with what the other has added",
    "a, b",
    "a",
    "a, b, c",
    "a, c",
  ],
  [
    "what was added about somebody above a new paragraph about somebody else",
    "Zoé:\nextra bed",
    "Zoé:\nextra bed\n\nLeo:\nroom 14",
    "Zoé:\nextra bed\nno nuts",
    "Zoé:\nextra bed\nno nuts\n\nLeo:\nroom 14",
  ],
  [
    "both lines where the other one has corrected the same words and said more",
    "Zoé: vegan, late",
    "Zoé: vegan, early",
    "Zoé: vegan, allergic to nuts",
    "Zoé: vegan, early\nZoé: vegan, allergic to nuts",
  ],
  [
    "a line that the user has taken out, if the other one has written into it",
    "Paid\nCall Max",
    "Paid",
    "Paid\nCall Max on Friday",
    "Paid\nCall Max on Friday",
  ],
  [
    "what was added to a step that has another number now",
    "1. Tom\n2. Kim",
    "1. Ana\n2. Tom\n3. Kim",
    "1. Tom, no nuts\n2. Kim",
    "1. Ana\n2. Tom, no nuts\n3. Kim",
  ],
  ["nothing of what the user has emptied", "Premium 300", "", "Premium 300\nPaid", ""],
])("notes that two have changed keep %s", (_what, opened, edited, newer, merged) => {
  const record = (notes: string) => ({ title: "Car", values: { notes } });
  const joined = withNewer(record(opened), record(edited), record(newer), { longTexts: ["notes"] });
  expect(joined).toEqual(record(merged));
});

test("what was added to a text of several lines stays below the line that it was written under", () => {
  const opened = "Ana\n\nLuis\n\nMia";
  const fromWeb = (text: string) => text.replaceAll("\n", "\r\n");
  const newer = fromWeb(`Call first\n\n${opened}`);
  const merged = withNewerLines(fromWeb(opened), `${opened}\n\nNo nuts`, newer);
  expect(merged).toBe(`Call first\n\n${opened}\n\nNo nuts`);
});
