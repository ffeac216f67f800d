import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Disclosure } from "@renderer/kit/disclosure";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { sourceIcon } from "../channel-icons";
import { moment } from "../times";
import { changeFailed, type Panel } from "./panel";
import type { Source } from "./section-replies";
import { probeOf, setupOf } from "./sources";

/** One source of messages: what it gives, since when it doesn't, and the way out. */
export function SourceCard({ panel, source }: { panel: Panel; source: Source }) {
  const { t, i18n } = useTranslation();
  const probed = useStore(panel.store, ({ probe }) => probeOf(source.id, probe));
  const { channel } = source;
  const Icon = sourceIcon(channel);
  const state = [source.access.replaceAll("_", " "), source.freshness, source.coverage];
  const lastRead = moment(source.last_successful_refresh, i18n.language);
  const explanation =
    source.failure_kind === "local_access" ? t("commsHome.localAccessFailure") : source.coverage_note;
  const setup = setupOf(channel);
  const openSetup = () =>
    setup &&
    panel.request({ kind: "cloudSourceSetup", source: setup }).catch(() => {
      panel.store.setState({ error: changeFailed });
    });

  return (
    <section className="grid gap-2 border-t border-border pt-4" aria-label={source.name}>
      <header className="flex items-start gap-3">
        <Icon className="icon mt-0.5 text-dim" />
        <div className="min-w-0">
          <h3 className="strong">{source.name}</h3>
          <p className={cx("small", source.access === "connected" ? "quiet" : "warn")}>{state.join(" · ")}</p>
        </div>
      </header>
      {explanation && <p>{explanation}</p>}
      {probed && (
        <p>
          {t("commsHome.oruAccessResult", {
            state: probed.status,
            code: probed.error.code || probed.code,
          })}
        </p>
      )}
      {lastRead && <p className="small quiet">{t("commsHome.lastGoodRead", { when: lastRead })}</p>}
      <p className="soft">{t(recoveryKey(channel))}</p>
      <Toolbar>
        {setup && <Button onClick={openSetup}>{t("commsHome.openSetup")}</Button>}
        <Button onClick={panel.refresh}>{t("commsHome.retrySync")}</Button>
      </Toolbar>
      <Details source={source} />
    </section>
  );
}

function recoveryKey(channel: string) {
  if (channel === "email") return "commsHome.gmailRecovery";
  if (channel === "whatsapp") return "commsHome.whatsappRecovery";
  return channel === "ziv" ? "commsHome.zivRecovery" : "commsHome.appleRecovery";
}

function Details({ source }: { source: Source }) {
  const { t, i18n } = useTranslation();
  const { id, checked_at, error_code, capabilities } = source;
  return (
    <Disclosure title={t("commsPerson.details")} variant="slight">
      <div className="small quiet wrap-anywhere">
        <p>
          {id} · {moment(checked_at, i18n.language) || t("commsPerson.never")}
        </p>
        {error_code && <p>{error_code}</p>}
        <p>{t("commsHome.capabilities", { value: capabilities.join(", ") })}</p>
      </div>
    </Disclosure>
  );
}
