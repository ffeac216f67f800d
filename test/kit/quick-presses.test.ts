// @vitest-environment happy-dom
import { useOptionList } from "@renderer/kit/use-option-list";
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
