/*
 * Puts a button on either side of the text that names a week's days. It keeps no date of its own:
 * a click hands onChange the day seven before or after, and the view moves once its owner passes
 * that back as sunday.
 */
import { addDays } from "@morlex/planning";
import { IconButton } from "@renderer/kit/icon-button";
import { ChevronLeft, ChevronRight } from "lucide-react";
import { useTranslation } from "react-i18next";

interface WeekStepsProps {
  sunday: string;
  onChange(sunday: string): void;
  /** Which days it has. */
  children: string;
}

export function WeekSteps({ sunday, onChange, children }: WeekStepsProps) {
  const { t } = useTranslation();
  return (
    <>
      <IconButton
        icon={ChevronLeft}
        className="-ml-2"
        label={t("family.previous")}
        onClick={() => onChange(addDays(sunday, -7))}
      />
      <strong className="strong">{children}</strong>
      <IconButton icon={ChevronRight} label={t("family.next")} onClick={() => onChange(addDays(sunday, 7))} />
    </>
  );
}
