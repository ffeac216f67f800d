/*
 * Draws the translated button that leads back, and leaves what happens on a click to the caller's
 * `onBack`.
 */
import { Button } from "@renderer/kit/button";
import { ArrowLeft } from "lucide-react";
import { useTranslation } from "react-i18next";

export function BackButton({ onBack }: { onBack(): void }) {
  const { t } = useTranslation();
  return (
    <Button variant="bare" size="short" icon={ArrowLeft} className="mb-2 -ml-2.5" onClick={onBack}>
      {t("topics.back")}
    </Button>
  );
}
