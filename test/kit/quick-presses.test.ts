// @vitest-environment happy-dom
import { ignoreSecondEnter, keepDoubleClicksTogether } from "@renderer/kit/second-click";
import { useOptionList } from "@renderer/kit/use-option-list";
import { useHeldOrder } from "@renderer/workflows/use-held-order";
import { act, fireEvent, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";

test("the second click of a double click only presses what the first one has pressed", () => {
  const stop = keepDoubleClicksTogether();
  const [archive, below] = [0, 1].map(() => document.body.appendChild(document.createElement("button")));
  const onClick = vi.fn();
  document.body.addEventListener("click", ({ target }) => onClick(target === archive ? "archive" : "below"));
  function click(element: Element, detail: number) {
    for (const press of [fireEvent.mouseDown, fireEvent.mouseUp, fireEvent.click]) press(element, { detail });
  }
  const pressed = (...clicks: [element: Element, detail: number][]) => {
    onClick.mockClear();
    for (const each of clicks) click(...each);
    return onClick.mock.calls.flat();
  };
  expect(pressed([archive!, 1], [below!, 2])).toEqual(["archive"]);
  // Quick single clicks, and those of the keyboard and of a screen reader, all count.
  expect(pressed([archive!, 1], [archive!, 2], [archive!, 3])).toHaveLength(3);
  expect(pressed([archive!, 1], [below!, 1], [archive!, 0])).toHaveLength(3);
  // Whoever has clicked beside all buttons meant none of them.
  expect(pressed([document.body, 1], [below!, 2])).toHaveLength(2);
  // Several tabs are closed in a row; what comes behind the last one is none.
  archive!.dataset.inARow = "";
  expect(pressed([archive!, 1], [below!, 2])).toEqual(["archive"]);
  below!.dataset.inARow = "";
  expect(pressed([archive!, 1], [below!, 2])).toHaveLength(2);
  stop();
});

test("of two quick presses of Enter, the second one doesn't press what opened the form that has closed", () => {
  function presses(sentAt: number, key = "Enter", opener = document.body): boolean {
    ignoreSecondEnter(sentAt, opener);
    const isTaken = !fireEvent.keyDown(document.body, { key });
    fireEvent.keyDown(document.body, { key: "Tab" });
    return !isTaken;
  }
  const now = performance.now();
  expect([presses(now), presses(now - 1_000), presses(now, "a")]).toEqual([false, true, true]);
  expect(presses(now, "Enter", document.createElement("button"))).toBe(true);
});

test("the mark stays on its row when a search finds the same once more, and begins anew with what is typed", () => {
  const found = () => [{ name: "a" }, { name: "b" }];
  const { result, rerender } = renderHook(({ rows, typed }) => useOptionList(rows, typed), {
    initialProps: { rows: found(), typed: "r" },
  });
  act(() => result.current.onHover(1));
  rerender({ rows: [{ name: "new" }, ...found()], typed: "r" });
  expect(result.current.activeIndex).toBe(2);
  rerender({ rows: found(), typed: "re" });
  expect(result.current.activeIndex).toBe(0);
});

test("rows keep their order while the pointer is on the list, below what is new", () => {
  const { result, rerender } = renderHook(useHeldOrder, { initialProps: [{ key: "a" }, { key: "b" }] });
  const order = () => result.current.rows.map(({ key }) => key).join("");
  act(result.current.pointer.onPointerEnter);
  rerender([{ key: "b" }, { key: "a" }]);
  expect(order()).toBe("ab");
  rerender([{ key: "b" }, { key: "c" }, { key: "a" }]);
  expect(order()).toBe("cab");
  act(result.current.pointer.onPointerLeave);
  expect(order()).toBe("bca");
});
