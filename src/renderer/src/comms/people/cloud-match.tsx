/*
 * Lets the user decide which cloud contact a person is, or create a new one. Contacts of the same
 * name are listed from the store, and asking to look at one puts it into `reviewed`, which opens a
 * card with its points. A newly created contact arrives in the same card, with extra buttons that
 * give it the person's own addresses. Linking happens only from that card. Both components read
 * the one profile store, so a change started in either locks the buttons of both.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { hasVerifiedContactOverlap } from "@shared/comms/contact-points";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { CloudPerson } from "./cloud-person";
import { identityPoints } from "./identity-point";
import type { Profile } from "./profile";
import { isProfileBusy } from "./profile-state";

/**
 * How many characters of an id stand beside the name. The listed contacts may share one name, so
 * the start of the id tells them apart; an id of 36 characters shows its first 12.
 */
const SHOWN_ID = 12;

/** Which cloud contact the person is. Only an address that both have can tell. */
export function CloudMatch({ profile }: { profile: Profile }) {
  const { t } = useTranslation();
  const state = useStore(profile.store);
  const { identities, matches, reviewed } = state;
  const busy = isProfileBusy(state);
  // Without a usable point a new contact could not be given anything to match by, so creating is
  // disabled. The warning appears only if there are identities but none of them became a point.
  const hasPoints = identityPoints(state).length > 0;
  return (
    <section className="grid justify-items-start gap-4">
      <Head title={t("commsPerson.matchTitle")} line={t("commsPerson.matchHint")} className="mb-0" />
      <div>
        <h3 className="strong">{t("commsPerson.localIdentities")}</h3>
        {identities.map(({ kind, value }) => (
          <p key={`${kind} ${value}`} className="soft wrap-anywhere">
            {kind} · {value}
          </p>
        ))}
      </div>
      {matches.length > 0 && (
        <Items className="justify-self-stretch">
          {matches.map(({ id, name }) => (
            <Item
              key={id}
              title={`${name} · ${id.slice(0, SHOWN_ID)}`}
              current={id === reviewed?.id}
              actions={
                <Button size="short" disabled={busy} onClick={() => profile.cloud.reviewMatch(id)}>
                  {t("commsPerson.reviewMatch")}
                </Button>
              }
            />
          ))}
        </Items>
      )}
      {reviewed && <ReviewedMatch profile={profile} reviewed={reviewed} />}
      {identities.length > 0 && !hasPoints && (
        <Notice variant="warn">{t("commsPerson.nothingToSave")}</Notice>
      )}
      <Button icon={Plus} disabled={busy || !hasPoints} onClick={profile.cloud.createContact}>
        {t("commsPerson.createPrivatePerson")}
      </Button>
    </section>
  );
}

/**
 * The card of the contact being looked at. It takes `reviewed` as a prop because the parent has
 * already ruled out null, and reads the rest from the store.
 */
function ReviewedMatch({ profile, reviewed }: { profile: Profile; reviewed: CloudPerson }) {
  const { t } = useTranslation();
  const state = useStore(profile.store);
  const { identities, createdId } = state;
  const busy = isProfileBusy(state);
  const { id, name, points } = reviewed;
  // The same test decides the link button for all identities together, and each add button for its
  // one identity.
  const canLink = hasVerifiedContactOverlap(identities, points);
  // Only the contact that was created here gets add buttons. `reviewMatch` empties `createdId`, so
  // looking at a listed contact takes them away, and `addIdentity` repeats the comparison before
  // it sends anything.
  const addable = id === createdId ? identityPoints(state) : [];
  // `mutate` loads the contact again after the request and puts a failure into the store as an
  // error, so the click handler can ignore the promise.
  const link = () =>
    profile.cloud.mutate({ kind: "cloudLinkConfirm", id: profile.personId, cloudPersonId: id });
  return (
    <div className="card grid w-full justify-items-start gap-3 py-4">
      <div>
        <h3 className="strong">{name}</h3>
        {points.map((point) => (
          <p key={point.id} className="soft wrap-anywhere">
            {point.kind} · {point.value} · {point.verification}
          </p>
        ))}
      </div>
      {addable.map((identity) => (
        <Button
          key={`${identity.kind} ${identity.value}`}
          className="h-auto min-h-8 whitespace-normal py-1.5 text-left wrap-anywhere"
          disabled={busy || hasVerifiedContactOverlap([identity], points)}
          onClick={() => profile.cloud.addIdentity(identity)}
        >
          {t("commsPerson.addVerifiedPoint", { kind: identity.kind, value: identity.value })}
        </Button>
      ))}
      {!canLink && <Notice variant="warn">{t("commsPerson.matchNeedsPoint")}</Notice>}
      <Button variant="primary" disabled={busy || !canLink} onClick={link}>
        {t("commsPerson.confirmMatch")}
      </Button>
    </div>
  );
}
