// @vitest-environment happy-dom
import { useOptionList } from "@renderer/kit/use-option-list";
import { useHeldOrder } from "@renderer/workflows/use-held-order";
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";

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
