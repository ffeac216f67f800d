/*
 * Creates the profile of one person, starts it, and shows its parts. All parts get the same
 * profile object and so share one store. A cloudId in that store switches from matching to the
 * contact's details, and review and activity appear only for a person who is local.
 */
import { useReturnedFocus } from "@renderer/kit/use-returned-focus";
import { Waiting } from "@renderer/kit/waiting";
import { useEffect, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { requestComms } from "../request";
import { CloudMatch } from "./cloud-match";
import { ContactDetails } from "./contact-details";
import { ContactReview } from "./contact-review";
import { PersonActivity } from "./person-activity";
import { createProfile } from "./profile";
import { ProfileHeader } from "./profile-header";
import { isProfileBusy, type ProfiledPerson } from "./profile-state";

interface CommsPersonProfileProps extends ProfiledPerson {
  onBack(): void;
  onOpenConnections(): void;
}

/** What the user's messages tell of a person, beside what the private directory holds of them. */
export function CommsPersonProfile({
  personId,
  directCloudId,
  name,
  onBack,
  onOpenConnections,
}: CommsPersonProfileProps) {
  const { t } = useTranslation();
  // The profile owns the store, so creating it on each render would lose what was loaded. The
  // dependencies are the single values, because an object built here would be a new one each time.
  const profile = useMemo(
    () => createProfile({ personId, directCloudId, name }, requestComms),
    [personId, directCloudId, name],
  );
  // Whatever start returns becomes the cleanup of the effect, which React runs before the next
  // profile starts and on unmounting.
  useEffect(() => profile.start(), [profile]);
  const state = useStore(profile.store);
  const section = useRef<HTMLElement>(null);
  useReturnedFocus(isProfileBusy(state), section);

  return (
    <section ref={section} aria-label={t("commsPerson.profile")} className="@container grid gap-8">
      <ProfileHeader profile={profile} onBack={onBack} />
      {state.cloudId ? <ContactDetails profile={profile} /> : <CloudMatch profile={profile} />}
      {profile.isLocal && state.cloudId && <ContactReview profile={profile} />}
      {profile.isLocal && <PersonActivity profile={profile} onOpenConnections={onOpenConnections} />}
      {isProfileBusy(state) && <Waiting>{t("commsPerson.loading")}</Waiting>}
    </section>
  );
}
