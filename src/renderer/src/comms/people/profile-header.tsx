/*
 * Shows the top of a profile: the way back, the last error, the photo, the name, and how the
 * person stands to a cloud contact. Each component reads the same profile store, so a contact or
 * photo that arrives later appears by itself. Changes to the photo go through the cloud half of
 * the profile and need a cloudId, without which their buttons are not drawn.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { ArrowLeft, Upload } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Profile } from "./profile";
import { ProfileFailure } from "./profile-failure";
import { isProfileBusy } from "./profile-state";

interface ProfileHeaderProps {
  profile: Profile;
  onBack(): void;
}

/** Stays in sight while the profile scrolls, with what went wrong: at the very top, over the padding of the pane. */
export function ProfileHeader({ profile, onBack }: ProfileHeaderProps) {
  const { t } = useTranslation();
  // The cloud contact is null until it has been read. Until then, or if its name is empty, the
  // title is the name that the profile was opened with.
  const { cloud, cloudId, error } = useStore(profile.store);
  // Used for a local person only; otherwise the line says that the contact is in the cloud alone.
  const linked = cloudId ? t("commsPerson.reviewedLink") : t("commsPerson.unlinked");
  return (
    <div className="sticky -top-5 z-10 -mx-2 -mt-3 border-border border-b bg-app px-2 py-3">
      {error && (
        <div className="mb-3">
          <ProfileFailure error={error} />
        </div>
      )}
      <Button variant="bare" size="short" icon={ArrowLeft} className="mb-2 -ml-2.5" onClick={onBack}>
        {t("commsView.backToList")}
      </Button>
      <Head
        of="tab"
        className="mb-0"
        lead={<Photo profile={profile} />}
        title={cloud?.name || profile.name}
        line={profile.isLocal ? linked : t("commsHome.cloudOnly")}
      >
        {cloudId && <PhotoButtons profile={profile} id={cloudId} />}
      </Head>
    </div>
  );
}

function Photo({ profile }: { profile: Profile }) {
  const { t } = useTranslation();
  const photo = useStore(profile.store, (state) => state.photo);
  // Takes the first whole character, so an emoji made of two code units is not cut in half. The
  // default covers an empty name, where undefined would make toUpperCase throw. For "ada" the
  // figure shows "A".
  const [initial = ""] = profile.name;
  return (
    <figure aria-label={t("commsPerson.photo")} className="monogram size-10 overflow-hidden text-read">
      {photo ? (
        <img
          src={photo}
          alt={t("commsPerson.photoOf", { name: profile.name })}
          className="size-full object-cover"
        />
      ) : (
        initial.toUpperCase()
      )}
    </figure>
  );
}

function PhotoButtons({ profile, id }: { profile: Profile; id: string }) {
  const { t } = useTranslation();
  const state = useStore(profile.store);
  // Called without its object, so mutate must not depend on this.
  const { mutate } = profile.cloud;
  return (
    <Toolbar>
      <Button
        icon={Upload}
        disabled={isProfileBusy(state)}
        onClick={() => mutate({ kind: "cloudPhotoUpload", id })}
      >
        {t("commsPerson.uploadPhoto")}
      </Button>
      {state.photo && (
        <Button disabled={isProfileBusy(state)} onClick={() => mutate({ kind: "cloudPhotoRemove", id })}>
          {t("commsPerson.removePhoto")}
        </Button>
      )}
    </Toolbar>
  );
}
