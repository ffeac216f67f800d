import type { GroceryFeedback } from "@morlex/planning";
import { useTranslation } from "react-i18next";
import { feedbackLabel } from "./grocery-labels";

export function FeedbackList({ feedback }: { feedback: GroceryFeedback[] }) {
  const { t } = useTranslation();
  return (
    <ul className="mt-4 grid gap-1">
      {feedback.map((entry, index) => {
        const about = entry.kind && (entry.item?.name ?? entry.itemId);
        const parts = [entry.week, feedbackLabel(entry.kind, t), about, entry.note];
        return <li key={index}>{parts.filter(Boolean).join(" · ")}</li>;
      })}
    </ul>
  );
}
