import { useTranslation } from "react-i18next";
import { numeric, type Row } from "../replies";

/** What is not known of a topic's sources. */
export function Gaps({ coverage }: { coverage: Row }) {
  const { t } = useTranslation();
  const missing = numeric(coverage.missing_sources);
  const unknown = numeric(coverage.first_observation_unknown);
  return <p className="small quiet">{t("topics.gaps", { missing, unknown })}</p>;
}
