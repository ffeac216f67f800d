import { useTranslation } from "react-i18next";
import type { TopicGaps } from "./topic-view";

/** What is not known of a topic's sources. */
export function Gaps({ coverage }: { coverage: TopicGaps }) {
  const { t } = useTranslation();
  const { missing_sources: missing, first_observation_unknown: unknown } = coverage;
  return <p className="small quiet">{t("topics.gaps", { missing, unknown })}</p>;
}
