import type { ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { cx } from "./class-names";

/** Below this, a field takes a code or a few digits, and whoever fills it sees all of it. */
const SHORTEST_LIMIT = 100;

type TextFullProps = Pick<ComponentProps<"textarea">, "value" | "maxLength" | "className">;

/** Below a field that is full: the browser cuts a longer paste without a word. */
export function TextFull({ value, maxLength = 0, className }: TextFullProps) {
  const { t, i18n } = useTranslation();
  if (maxLength < SHORTEST_LIMIT || String(value ?? "").length < maxLength) return null;
  return (
    <p className={cx("hint warn", className)} role="status">
      {t("common.textFull", { max: maxLength.toLocaleString(i18n.language) })}
    </p>
  );
}
