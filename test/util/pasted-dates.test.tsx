// @vitest-environment happy-dom
import { Field } from "@renderer/kit/field";
import { pasteDates } from "@renderer/util/pasted-dates";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, onTestFinished, test } from "vitest";

test.each([
  ["date", "2027-02-11", "2027-02-11"],
  ["date", " Thu, Feb 11, 2027\n", "2027-02-11"],
  ["date", "2027年2月11日周四", "2027-02-11"],
  ["date", "2027-02-11 15:30", "2027-02-11"],
  ["date", "Room 11, 2027", "2026-01-01"],
  ["date", "2027-02-30", "2026-01-01"],
  ["date", "2027-02-1", "2026-01-01"],
  ["datetime-local", "2027-02-11", "2027-02-11T09:00"],
  ["datetime-local", "2027-02-11 15:30", "2027-02-11T15:30"],
  ["time", "15:30", "15:30"],
])("into a field of the type %s, %j is pasted as %s", (type, text, shown) => {
  onTestFinished(pasteDates());
  const before = { date: "2026-01-01", "datetime-local": "2026-01-01T09:00", time: "09:00" }[type] ?? "";
  function Due() {
    const [value, setValue] = useState(before);
    return <Field type={type} label="Due" value={value} onChange={({ target }) => setValue(target.value)} />;
  }
  renderWithTexts(<Due />);
  const due = screen.getByLabelText<HTMLInputElement>("Due");
  fireEvent.paste(due, { clipboardData: { getData: () => text } });
  expect(due.value).toBe(shown);
});
