/*
 * Lists the claims in the topic's payload, one entry per key, or a quiet line when there are none.
 * An entry shows the claim's text with its origin, kind, status and due time, and folds the quotes
 * that back it under a disclosure. It works from the view it is given and changes nothing.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import { Entries } from "./entries";
import { Quote } from "./quote";
import type { Claim } from "./topic-view";
import type { TopicProps } from "./topics";

/** What the user has accepted as true of the topic. */
export function AcceptedClaims({ view }: TopicProps) {
  const { t } = useTranslation();
  const claims = Object.entries(view.topic.payload.claims);
  if (claims.length === 0) return <p className="quiet">{t("topics.noAccepted")}</p>;
  return (
    <Entries>
      {claims.map(([key, claim]) => (
        <AcceptedClaim key={key} claim={claim} />
      ))}
    </Entries>
  );
}

function AcceptedClaim({ claim }: { claim: Claim }) {
  const { t, i18n } = useTranslation();
  // An empty `due_at` counts as undated, and an empty `owner` or `quote` leaves its part out.
  // `kind` and `status` appear as they came, untranslated.
  const { text, kind, status, due_at: due, owner, quote } = claim;
  return (
    <li>
      <p className="small quiet">
        {claim.basis === "owner_reported" ? t("topics.ownerReported") : t("topics.sourceReported")}
      </p>
      <p className="read wrap-anywhere">{text}</p>
      <p className="soft">
        {kind} · {status} · {due ? localTime(due, i18n.language) : t("topics.undated")}
      </p>
      {owner && <p className="soft">{t("topics.responsible", { name: owner })}</p>}
      <Disclosure variant="slight" title={t("topics.evidence")}>
        {claim.evidence.map((evidence, index) => (
          <Quote key={index} source={`${evidence.source_id} · ${evidence.revision}`}>
            {evidence.quote}
          </Quote>
        ))}
        {quote && <Quote>{quote}</Quote>}
      </Disclosure>
    </li>
  );
}
