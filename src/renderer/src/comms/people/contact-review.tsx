/*
 * Lists addresses that wait for the user's decision on whether they belong to the person. The
 * candidates come from the profile store and are split in two: those with support are shown
 * openly, those seen only beside the same name are folded away. Each row shows the evidence for
 * its address and hands an accept or reject to the profile. More candidates are loaded on request
 * while the store holds a cursor.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { time } from "../times";
import type { ContactCandidate } from "./person";
import type { Profile } from "./profile";
import { pendingCandidates } from "./profile-rules";
import { isProfileBusy } from "./profile-state";

/** Addresses seen in mails, which are the person's only once the user says so. */
export function ContactReview({ profile }: { profile: Profile }) {
  const { t } = useTranslation();
  const state = useStore(profile.store);
  const { items, cursor } = state.candidates;
  // The lists are derived on each render and not stored, so they follow whatever the store holds
  // after a decision or a further page.
  const { supported, nameOnly } = pendingCandidates(items);
  // With nothing pending in either list the whole section goes, its heading included.
  if (supported.length + nameOnly.length === 0) return null;
  return (
    <section aria-label={t("commsPerson.reviewContactMethods")} className="grid justify-items-start gap-4">
      <Head
        title={t("commsPerson.reviewContactMethods")}
        line={t("commsPerson.observedContactHint")}
        className="mb-0"
      />
      {supported.length > 0 && (
        <ul className="grid w-full gap-6 @min-[900px]:grid-cols-2">
          {supported.map((candidate) => (
            <Candidate key={candidate.id} profile={profile} candidate={candidate} />
          ))}
        </ul>
      )}
      {nameOnly.length > 0 && (
        <Disclosure
          variant="plain"
          title={`${t("commsPerson.nameOnlyCandidate")} · ${nameOnly.length}`}
          className="w-full"
        >
          <ul className="grid gap-6 pt-2">
            {nameOnly.map((candidate) => (
              <Candidate key={candidate.id} profile={profile} candidate={candidate} nameOnly />
            ))}
          </ul>
        </Disclosure>
      )}
      {cursor && (
        <Button disabled={isProfileBusy(state)} onClick={profile.local.loadMoreCandidates}>
          {t("commsPerson.moreActivity")}
        </Button>
      )}
    </section>
  );
}

/**
 * The caller sets `nameOnly` from the list that the candidate is in; the row does not work it out
 * from the candidate.
 */
interface CandidateProps {
  profile: Profile;
  candidate: ContactCandidate;
  /** It was only seen beside the same name. */
  nameOnly?: boolean;
}

/**
 * One address with its evidence and the two decisions. For a name-only candidate the observed
 * count and the association of each piece of evidence are left out, so the row does not suggest
 * more support than the shared name.
 */
function Candidate({ profile, candidate, nameOnly }: CandidateProps) {
  const { t } = useTranslation();
  // Selecting just the busy state spares the row a render when something else in the store
  // changes; the candidate itself comes as a prop.
  const busy = useStore(profile.store, isProfileBusy);
  const { value, observed_count: count, latest_at, identity_owner, evidence } = candidate;
  const { name, zone } = profile;
  const latest = time(latest_at, zone);
  // An empty owner means that no owner is given, so it is no conflict. For person "p1", an owner
  // "p2" replaces both buttons with the conflict text, while "p1" or an empty owner leaves them.
  // Name-only candidates skip the test and can be decided either way.
  const isAnothers = !nameOnly && identity_owner !== "" && identity_owner !== profile.personId;
  return (
    <li className="grid min-w-0 content-start justify-items-start gap-1">
      <strong className="wrap-anywhere">{value}</strong>
      <p className="small quiet">
        {nameOnly ? latest : `${t("commsPerson.observedCount", { count })} · ${latest}`}
      </p>
      <Disclosure variant="slight" title={t("commsPerson.sourceEvidence")}>
        {evidence.map((seen) => (
          <p key={seen.message_id} className="small soft wrap-anywhere">
            {[seen.sender, time(seen.at, zone), seen.account, seen.conversation_name]
              .concat(nameOnly ? [] : seen.association)
              .join(" · ")}
          </p>
        ))}
      </Disclosure>
      {isAnothers ? (
        <p className="soft">{t("commsPerson.contactConflict")}</p>
      ) : (
        <Toolbar>
          <Button size="short" disabled={busy} onClick={() => profile.reviewContact(candidate, "accept")}>
            {t("commsPerson.addToPerson", { name })}
          </Button>
          <Button
            size="short"
            variant="bare"
            disabled={busy}
            onClick={() => profile.reviewContact(candidate, "reject")}
          >
            {t("commsPerson.notThisPerson", { name })}
          </Button>
        </Toolbar>
      )}
    </li>
  );
}
