import { Button, type ButtonProps } from "@renderer/kit/button";
import { closeAnd } from "@renderer/kit/dialog-focus";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";

const ConnectWorkspaceDialog = dialogOnDemand(
  async () => (await import("./connect-workspace-dialog")).ConnectWorkspaceDialog,
);

/**
 * Signing in to a connection whose sign-in has ended. The dialog has its place outside of what offers it, which goes as soon
 * as the sign-in holds again. `onOther` is for a sign-in of its own kind: to the personal space, or to a server that the
 * user runs. `onSignedIn` can take the focus: what offered the sign-in is gone.
 */
export function useSignInAgain(
  connection: HostedConnection | null,
  onOther: () => void,
  onSignedIn: () => void = () => {},
): { signIn(): Promise<void>; dialog: ReactNode } {
  const [connecting, setConnecting] = useState(false);
  return {
    async signIn() {
      const service = await oruDesktop.hosted.origin();
      const binding = connection?.binding;
      if (binding?.visibility === "agency" && service.ok && service.value === binding.origin)
        setConnecting(true);
      else onOther();
    },
    dialog: connecting && (
      <ConnectWorkspaceDialog
        mode="connect"
        returning
        onClose={() => setConnecting(false)}
        onConnected={() => closeAnd(() => setConnecting(false), onSignedIn)}
      />
    ),
  };
}

interface SignInAgainProps extends ButtonProps {
  connection: HostedConnection | null;
  onOther(): void;
}

/** Stands in for its children when the connection's sign-in has ended. Whoever uses it comes back to where they are. */
export function SignInAgain({ connection, onOther, children, ...button }: SignInAgainProps) {
  const { t } = useTranslation();
  const { signIn, dialog } = useSignInAgain(connection, onOther);
  return (
    <>
      {connection?.availability === "sign-in-again" ? (
        <Button {...button} onClick={signIn}>
          {t("hosted.signInAgain")}
        </Button>
      ) : (
        children
      )}
      {dialog}
    </>
  );
}
