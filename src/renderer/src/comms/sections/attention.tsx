import { LinkButton } from "@renderer/kit/button";
import { Meta } from "@renderer/kit/head";
import { Segments } from "@renderer/kit/segments";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { allowClassification, processOlder } from "./classification";
import { isPanelBusy, type Panel } from "./panel";
import { LANES } from "./sections";

export function Lanes({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const { lane, data } = useStore(panel.store);
  const lanes = data.attention?.lanes;
  const labels = {
    to_do: t("commsHome.toDo"),
    suggestions: t("commsHome.suggestions"),
    later: t("commsHome.later"),
    done: t("commsHome.done"),
  };
  return (
    <Segments
      label={t("commsHome.attention")}
      value={lane}
      options={LANES.map((value) => ({
        value,
        label: lanes ? `${labels[value]} · ${lanes[value].count}` : labels[value],
      }))}
      onChange={(next) => panel.store.setState({ lane: next, selected: null, feed: null })}
    />
  );
}

/** How far the messages have been looked through, and whether mail may be. */
export function ClassificationLines({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { consent, data } = state;
  const busy = isPanelBusy(state);
  const processing = data.attention?.processing;
  return (
    <div className="small quiet grid gap-1">
      <Meta small>
        {processing && <span>{t("commsHome.processing", { count: processing.unclassified })}</span>}
        <LinkButton disabled={busy} onClick={() => processOlder(panel)}>
          {t("commsHome.processOlder")}
        </LinkButton>
        <span>{t("commsHome.budget")}</span>
        {processing && (
          <span>
            {t("commsHome.usage", { hour: processing.usage.hour_calls, day: processing.usage.day_calls })}
          </span>
        )}
      </Meta>
      <Meta small>
        {consent === false && <span className="warn">{t("commsHome.aiConsentTitle")}</span>}
        {consent !== null && (
          <LinkButton disabled={busy} onClick={() => allowClassification(panel, !consent)}>
            {t(consent ? "commsHome.aiConsentRevoke" : "commsHome.aiConsentAllow")}
          </LinkButton>
        )}
      </Meta>
      <p>{t("commsHome.aiConsentPrivacy")}</p>
    </div>
  );
}
