import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { localTime } from "@renderer/util/local-time";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import { contractStatus, latestContractEvent } from "@shared/travel/trip-commercial";
import { Check } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { ContractEvidence } from "./contract-evidence";
import { CONTRACT_METHODS } from "./contract-labels";

const STATUS: Record<ReturnType<typeof contractStatus>, { label: TextKey; badge?: BadgeProps["variant"] }> = {
  signed: { label: "commercial.signed", badge: "good" },
  sent: { label: "commercial.awaitingSignature", badge: "warn" },
  unknown: { label: "commercial.notRecorded" },
};

interface ContractSectionProps {
  events?: ContractEvent[];
  onAdd(kind: ContractEvent["kind"]): void;
  onRecord(reference: ZolReference): void;
}

/** Where the trip's contract stands, and what can be recorded next. */
export function ContractSection({ events, onAdd, onRecord }: ContractSectionProps) {
  const { t, i18n } = useTranslation();
  const status = contractStatus(events);
  const latest = latestContractEvent(events);
  const { label, badge } = STATUS[status];
  const section = useRef<HTMLElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  useKeptFocus(section, () => heading.current);

  function latestText({ occurredAt, method }: ContractEvent) {
    const date = localTime(occurredAt, i18n.language);
    return status === "signed"
      ? t("commercial.signedAt", { date })
      : t("commercial.sentAt", { date, method: t(CONTRACT_METHODS[method]) });
  }

  return (
    <section ref={section} className="grid gap-3">
      <Head title={t("commercial.contract")} titleRef={heading} className="mb-0">
        <Badge variant={badge}>
          {status === "signed" && <Check className="icon tiny" />}
          {t(label)}
        </Badge>
      </Head>
      <p className="quiet">{latest ? latestText(latest) : t("commercial.contractEmpty")}</p>
      {latest && <ContractEvidence event={latest} onRecord={onRecord} />}
      <Toolbar>
        {status !== "signed" && (
          <>
            <Button variant="primary" onClick={() => onAdd("signed")}>
              {t("commercial.saveSigned")}
            </Button>
            <Button onClick={() => onAdd("sent")}>{t("commercial.recordSent")}</Button>
          </>
        )}
        <Button onClick={() => onAdd("note")}>{t("commercial.addNote")}</Button>
      </Toolbar>
    </section>
  );
}
