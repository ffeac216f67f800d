/*
 * Shows whether the trip's contract is signed, sent or not recorded, with the latest event and its
 * evidence, and offers the next steps to record. Status and latest event are both derived from
 * `events` on each render, so the section changes as soon as new events are passed in. Recording
 * itself is the caller's, through `onAdd`.
 */
import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { localTime } from "@renderer/util/local-time";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import { type ContractStatus, contractStatus, latestContractEvent } from "@shared/travel/trip-commercial";
import { Check } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { ContractEvidence } from "./contract-evidence";
import { CONTRACT_METHODS, CONTRACT_STATUS } from "./contract-labels";

/**
 * A status that isn't listed, here `unknown`, gets the badge's default look.
 */
const BADGES: Partial<Record<ContractStatus, BadgeProps["variant"]>> = { signed: "good", sent: "warn" };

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
  const section = useRef<HTMLElement>(null);
  const heading = useRef<HTMLHeadingElement>(null);
  // Names the heading as the place for focus to go. It is there in each state, whereas the buttons
  // for signing and sending go away once the contract is signed.
  useKeptFocus(section, () => heading.current);

  // The wording follows the overall status and not the event's own kind. Only the text for a sent
  // contract names the method.
  function latestText({ occurredAt, method }: ContractEvent) {
    const date = localTime(occurredAt, i18n.language);
    return status === "signed"
      ? t("commercial.signedAt", { date })
      : t("commercial.sentAt", { date, method: t(CONTRACT_METHODS[method]) });
  }

  // Once signed, only a note can still be added. Without a latest event the empty text stands in,
  // and no evidence is drawn.
  return (
    <section ref={section} className="grid gap-3">
      <Head title={t("commercial.contract")} titleRef={heading} className="mb-0">
        <Badge variant={BADGES[status]}>
          {status === "signed" && <Check className="icon tiny" />}
          {t(CONTRACT_STATUS[status])}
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
