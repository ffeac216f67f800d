import { Disclosure } from "@renderer/kit/disclosure";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import { type Row, row, rows, str } from "../replies";
import { Entries } from "./entries";
import { Quote } from "./quote";
import { claimsOf, currentVersion } from "./topic-view";
import type { TopicProps } from "./topics";

/** What the user has accepted as true of the topic. */
export function AcceptedClaims({ view }: TopicProps) {
  const { t } = useTranslation();
  const claims = Object.entries(claimsOf(currentVersion(view)));
  if (claims.length === 0) return <p className="quiet">{t("topics.noAccepted")}</p>;
  return (
    <Entries>
      {claims.map(([key, claim]) => (
        <Claim key={key} claim={row(claim)} />
      ))}
    </Entries>
  );
}

function Claim({ claim }: { claim: Row }) {
  const { t, i18n } = useTranslation();
  const due = str(claim.due_at);
  const owner = str(claim.owner);
  return (
    <li>
      <p className="small quiet">
        {claim.basis === "owner_reported" ? t("topics.ownerReported") : t("topics.sourceReported")}
      </p>
      <p className="read wrap-anywhere">{str(claim.text)}</p>
      <p className="soft">
        {str(claim.kind)} · {str(claim.status)} · {due ? localTime(due, i18n.language) : t("topics.undated")}
      </p>
      {owner && <p className="soft">{t("topics.responsible", { name: owner })}</p>}
      <Disclosure variant="slight" title={t("topics.evidence")}>
        {rows(claim.evidence).map((evidence, index) => (
          <Quote key={index} source={`${str(evidence.source_id)} · ${str(evidence.revision)}`}>
            {str(evidence.quote)}
          </Quote>
        ))}
        {str(claim.quote) && <Quote>{str(claim.quote)}</Quote>}
      </Disclosure>
    </li>
  );
}
