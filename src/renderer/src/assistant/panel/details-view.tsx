import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import type { CopilotCredentials, CopilotSurface } from "@shared/assistant/copilot";
import type { NavigationAssessment, NavigationStatus } from "@shared/assistant/copilot-navigation";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { SetupAlert } from "./setup-alert";
import type { Copilot } from "./use-copilot";

const MODEL_KEYS: Record<CopilotCredentials["sefa"], TextKey> = {
  available: "sefa.credentials.available",
  missing: "sefa.credentials.missing",
  "engine-managed": "sefa.credentials.managed",
};

const SPEECH_KEYS: Record<NavigationStatus["speech"], TextKey> = {
  unconfigured: "sefa.voice.unconfigured",
  openai: "sefa.voice.openai",
  selfhost: "sefa.voice.selfhost",
};

const ASSESSMENT_KEYS: Partial<Record<NavigationAssessment["status"], TextKey>> = {
  authentication: "sefa.navigation.keyRejected",
  unavailable: "sefa.navigation.chatFallback",
  budget: "sefa.navigation.chatFallback",
};

const percent = (share = 0) => Math.round(share * 100);

interface DetailsViewProps {
  copilot: Copilot;
  surface: CopilotSurface;
}

/** What Sefa may see, and what she is connected to. */
export function DetailsView({ copilot, surface }: DetailsViewProps) {
  const { t } = useTranslation();
  const { sharing, navigation } = copilot;
  const { status, assessment } = navigation;
  const place = surface.task ?? surface.label;
  return (
    <div className="scroll grid flex-1 grid-cols-1 content-start gap-6 p-4">
      <h2 className="title">{t("sefa.details")}</h2>
      <section className="grid gap-1">
        <Head of="group" className="mb-0" title={t(sharing ? "sefa.following" : "sefa.paused")} />
        {sharing && <p>{place}</p>}
        <p className="soft">{t(sharing ? "sefa.readOnlyHint" : "sefa.pausedHint")}</p>
        <p className="small quiet">
          {t(sharing && surface.workspaceId ? "sefa.contextHint" : "sefa.modelHint")}
        </p>
      </section>
      <ModelConnections copilot={copilot} />
      <section className="grid gap-1">
        <Head of="group" className="mb-0" title={t("sefa.voice.title")} />
        <p className="soft">{t("sefa.voice.hint")}</p>
        {status && <p className="small quiet">{t(SPEECH_KEYS[status.speech])}</p>}
      </section>
      <section className="grid gap-1">
        <Head of="group" className="mb-0" title={t("sefa.localMemory")} />
        <p className="soft">{t("sefa.localHint")}</p>
      </section>
      {assessment && <Assessment {...assessment} />}
    </div>
  );
}

function ModelConnections({ copilot }: { copilot: Copilot }) {
  const { t } = useTranslation();
  const { setup, check, busy, navigation } = copilot;
  const { status, assessment } = navigation;
  const credentials = setup?.credentials;
  const trouble = assessment && ASSESSMENT_KEYS[assessment.status];
  const lacksJudgment = credentials ? credentials.ziv === "missing" : status?.typesafe === false;
  const engine = t("sefa.credentials.engine");
  return (
    <section className="grid justify-items-start gap-1">
      <Head of="group" className="mb-0" title={t("sefa.credentials.title")} />
      {setup?.error && <SetupAlert error={setup.error} credentials={credentials} />}
      {trouble && <p>{t(trouble)}</p>}
      {credentials && (
        <>
          <p className="soft">
            {t("sefa.credentials.model", {
              provider: credentials.provider ?? engine,
              model: credentials.model ?? engine,
            })}
          </p>
          <p className="soft">{t(MODEL_KEYS[credentials.sefa])}</p>
          <p className="soft">
            {t(lacksJudgment ? "sefa.credentials.zivMissing" : "sefa.credentials.zivAvailable")}
          </p>
          {credentials.sefa === "missing" && <p className="small quiet">{t("sefa.credentials.recovery")}</p>}
        </>
      )}
      {lacksJudgment && <p className="small quiet">{t("sefa.navigation.exactOnly")}</p>}
      <Button size="short" className="mt-2" disabled={busy || !setup} onClick={() => void check()}>
        {t("sefa.credentials.recheck")}
      </Button>
    </section>
  );
}

/** What the judgment service thought of the latest request. It decides nothing. */
function Assessment({ status, instructionOverride, dataExfiltration }: NavigationAssessment) {
  const { t } = useTranslation();
  const verdict = {
    evaluated: t("sefa.navigation.signalValues", {
      override: percent(instructionOverride),
      exfiltration: percent(dataExfiltration),
    }),
    pending: t("sefa.navigation.evaluating"),
  };
  const line =
    status === "evaluated" || status === "pending" ? verdict[status] : t("sefa.navigation.notEvaluated");
  return (
    <Disclosure title={t("sefa.navigation.signals")}>
      <p>{line}</p>
      <p className="small quiet mt-1">{t("sefa.navigation.signalHint")}</p>
    </Disclosure>
  );
}
