import { BrowserSignIn } from "@renderer/hosted/browser-sign-in";
import { hostedErrorLabel } from "@renderer/hosted/hosted-error-label";
import { useSignInAgain } from "@renderer/hosted/sign-in-again";
import { useConnectionActions } from "@renderer/hosted/use-connection-actions";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";

/** Also of a workspace that only lacks the right, so the connection has to tell. */
const REFUSALS = ["access-denied", "sign-in-again"];

interface SignInNoticeProps {
  workspaceId: string;
  /** Why the form was not saved. */
  error: string;
  /** Says it, in the form's own way. */
  children: ReactNode;
}

/**
 * Stands in for its children where a form was not saved since the sign-in has ended. The user signs in from here, the
 * notice goes, and the form is still there to be sent.
 */
export function SignInNotice({ error, ...refused }: SignInNoticeProps) {
  return REFUSALS.includes(error) ? <Refused {...refused} /> : refused.children;
}

function Refused({ workspaceId, children }: Omit<SignInNoticeProps, "error">) {
  const { t } = useTranslation();
  const place = useRef<HTMLSpanElement>(null);
  const { connection, loading, refresh } = useHostedConnection(workspaceId);
  const here = useConnectionActions(workspaceId, refresh, async () => {});
  const { signIn, dialog } = useSignInAgain(
    connection,
    () => connection && void here.signIn(connection.binding.origin),
    goOn,
  );
  const isSignedOut = connection?.availability === "sign-in-again";
  const [wasSignedOut, setWasSignedOut] = useState(false);
  if (isSignedOut && !wasSignedOut) setWasSignedOut(true);
  const isBack = wasSignedOut && connection?.availability === "connected";
  const isUnknown = loading && !connection;

  /** The form is sent next. */
  function goOn() {
    const form = place.current?.closest<HTMLElement>("form, [tabindex='-1']");
    (form?.querySelector<HTMLElement>("[type=submit]:not(:disabled)") ?? form)?.focus();
  }

  const goOnIfLost = useEffectEvent(() => document.activeElement === document.body && goOn());
  useEffect(() => {
    if (isBack) goOnIfLost();
  }, [isBack]);

  return (
    <>
      {isSignedOut && (
        <Notice
          variant="warn"
          className="flex-wrap"
          action={
            here.authorization ? (
              <div className="basis-full">
                <BrowserSignIn authorization={here.authorization} />
              </div>
            ) : (
              <Button size="short" busy={here.busy} onClick={signIn}>
                {t("hosted.signInAgain")}
              </Button>
            )
          }
        >
          {here.error
            ? hostedErrorLabel(here.error, t, connection)
            : t("workspaceContent.errors.signInAgain")}
        </Notice>
      )}
      {!isSignedOut && !isBack && !isUnknown && children}
      <span ref={place} hidden />
      {dialog}
    </>
  );
}
