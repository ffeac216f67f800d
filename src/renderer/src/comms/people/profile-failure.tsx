import { Notice } from "@renderer/kit/notice";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";
import type { ProfileError } from "./profile-state";

/** What went wrong with a profile. Whoever is only signed out signs in from here. */
export function ProfileFailure({ error }: { error: ProfileError }) {
  const { t } = useTranslation();
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id ?? "");
  const notice = <Notice variant="bad">{t(`commsPerson.${error}`)}</Notice>;
  if (error !== "peopleGrantRequired") return notice;
  return (
    <SignInNotice workspaceId={workspaceId} error="sign-in-again">
      {notice}
    </SignInNotice>
  );
}
