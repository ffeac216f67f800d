/*
 * Leads the user through joining or connecting to a hosted workspace, in one dialog with two
 * steps. In "invite" mode the invitation form comes first and its submit moves on to the sign-in;
 * the other modes start with the sign-in at once. The dialog itself holds the typed link and the
 * retry count, so both outlive the step that is on screen. A refused invitation leads back to the
 * form, while other errors stay with the sign-in, which offers a retry.
 */
import { Button } from "@renderer/kit/button";
import { DialogHead, DialogOverlay, DialogSheet, PromptBody } from "@renderer/kit/dialog";
import { Field } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Waiting } from "@renderer/kit/waiting";
import type { OnboardingOptions } from "@shared/hosted/sign-in";
import { Cloud } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrowserSignIn } from "./browser-sign-in";
import { hostedErrorLabel } from "./hosted-error-label";
import { useServiceOrigin } from "./use-service-origin";
import { useSignInAttempt } from "./use-sign-in-attempt";

/**
 * "create" is the one mode that asks for the "create" intent. "connect" and "invite" both send
 * "sign-in", and "invite" adds the trimmed link as `invitationUrl`.
 */
export type ConnectMode = "create" | "connect" | "invite";

interface ConnectWorkspaceDialogProps {
  mode: ConnectMode;
  /** The user only signs in again, and stays where they are unless they choose another workspace. */
  returning?: boolean;
  onClose(): void;
  /** Instead of `onClose`, once the chosen workspace is open. */
  onConnected?(): void;
}

/** Signs in through the browser and opens the workspace that the user chooses there. */
export function ConnectWorkspaceDialog({
  mode,
  returning = false,
  onClose,
  onConnected = onClose,
}: ConnectWorkspaceDialogProps) {
  const { t } = useTranslation();
  const [invitation, setInvitation] = useState("");
  const [invitationRefused, setInvitationRefused] = useState(false);
  // Only the starting step comes from `mode`. Later the form's submit sets this to false and a
  // refusal sets it to true again, and the dialog's title follows it.
  const [inviting, setInviting] = useState(mode === "invite");
  // The `key` of `SignIn`: a retry turns 0 into 1, which unmounts the failed attempt and mounts a
  // fresh one, so that no authorization or error is carried over.
  const [attempts, setAttempts] = useState(0);
  const body = useRef<HTMLDivElement>(null);
  // Each step takes the buttons of the last one away.
  useKeptFocus(body, () => body.current);

  // Goes back to the form only for the code "invalid" in "invite" mode, where a different link can
  // help. For any other code `SignIn` stays mounted and shows the error itself.
  function leaveRefusedInvitation(code: string) {
    if (mode !== "invite" || code !== "invalid") return;
    setInvitationRefused(true);
    // Takes `SignIn` off the screen. The link is still in `invitation`, so the user corrects it
    // instead of pasting it again.
    setInviting(true);
  }

  return (
    <DialogOverlay firm onDismiss={onClose}>
      <DialogSheet>
        <DialogHead
          lead={<Cloud className="icon mt-1.5 mr-1" />}
          title={t(inviting ? "onboarding.join" : "onboarding.connectTitle")}
          onClose={onClose}
        />
        <div ref={body} className="body outline-none" tabIndex={-1}>
          {inviting ? (
            <InvitationForm
              link={invitation}
              refused={invitationRefused}
              onChange={setInvitation}
              onSubmit={() => setInviting(false)}
            />
          ) : (
            <SignIn
              key={attempts}
              options={{
                intent: mode === "create" ? "create" : "sign-in",
                ...(mode === "invite" && { invitationUrl: invitation.trim() }),
              }}
              returning={returning}
              onRefused={leaveRefusedInvitation}
              onRetry={() => setAttempts(attempts + 1)}
              onEntered={onConnected}
            />
          )}
        </div>
      </DialogSheet>
    </DialogOverlay>
  );
}

interface InvitationFormProps {
  link: string;
  refused: boolean;
  onChange(link: string): void;
  onSubmit(): void;
}

function InvitationForm({ link, refused, onChange, onSubmit }: InvitationFormProps) {
  const { t } = useTranslation();
  const origin = useServiceOrigin();
  // A link of nothing but spaces counts as blank, as the link is trimmed before it is sent.
  const blank = link.trim() === "";
  return (
    <form
      className="grid gap-4"
      noValidate
      onSubmit={(event) => {
        // Otherwise the browser would submit the form itself and load a page in place of the
        // application.
        event.preventDefault();
        // `noValidate` turns off the browser's own check of the URL field, so whatever isn't blank
        // passes here. Whether the invitation is valid shows only during the sign-in.
        if (!blank) onSubmit();
      }}
    >
      <PromptBody text={t("onboarding.inviteHint")} />
      <Field
        type="url"
        label={t("onboarding.invitationLink")}
        error={refused ? t("onboarding.invalidInvitation", { url: `${origin}/accept-invite` }) : null}
        value={link}
        onChange={(event) => onChange(event.target.value)}
        // Only when the form comes back: a dialog that opens must see where the focus was, to return it there.
        autoFocus={refused}
        data-autofocus
      />
      <Button type="submit" variant="primary" className="justify-self-end" disabled={blank}>
        {t("onboarding.openInvitation")}
      </Button>
    </form>
  );
}

interface SignInProps {
  options: OnboardingOptions;
  returning: boolean;
  onRefused(code: string): void;
  onRetry(): void;
  onEntered(): void;
}

/**
 * `steps` gathers `returning`, `onRefused` and `onEntered` for the hook. `onRetry` is kept out, as
 * a retry replaces this component from above.
 */
function SignIn({ options, onRetry, ...steps }: SignInProps) {
  const { t } = useTranslation();
  // The retry button needs both `authorization` and `busy` to be unset, so it never stands beside
  // a code that the user can still enter. After "authorization-expired" it offers a new code
  // instead.
  const { authorization, busy, error } = useSignInAttempt(options, steps);
  return (
    <div className="grid gap-4">
      <PromptBody text={t("onboarding.browserHint")} />
      {busy && <Waiting>{t("onboarding.connecting")}</Waiting>}
      {authorization && <BrowserSignIn authorization={authorization} />}
      {error && <Notice variant="bad">{hostedErrorLabel(error, t)}</Notice>}
      {!authorization && !busy && (
        <Button variant="primary" className="justify-self-end" onClick={onRetry}>
          {t(error === "authorization-expired" ? "onboarding.newCode" : "onboarding.retry")}
        </Button>
      )}
    </div>
  );
}
