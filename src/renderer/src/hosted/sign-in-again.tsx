import { Button, type ButtonProps } from "@renderer/kit/button";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { useState } from "react";
import { useTranslation } from "react-i18next";

const ConnectWorkspaceDialog = dialogOnDemand(
  async () => (await import("./connect-workspace-dialog")).ConnectWorkspaceDialog,
);

interface SignInAgainProps extends ButtonProps {
  connection: HostedConnection | null;
  /** For a sign-in of its own kind: to the personal space, or to a server that the user runs. */
  onOther(): void;
}

/** Stands in for its children when the connection's sign-in has ended. Whoever uses it comes back to where they are. */
export function SignInAgain({ connection, onOther, children, ...button }: SignInAgainProps) {
  const { t } = useTranslation();
  // Here and not in the button, which goes as soon as the sign-in holds again.
  const [connecting, setConnecting] = useState(false);

  async function signIn({ binding }: HostedConnection) {
    const service = await oruDesktop.hosted.origin();
    if (binding.visibility === "agency" && service.ok && service.value === binding.origin)
      setConnecting(true);
    else onOther();
  }

  return (
    <>
      {connection?.availability === "sign-in-again" ? (
        <Button {...button} onClick={() => signIn(connection)}>
          {t("hosted.signInAgain")}
        </Button>
      ) : (
        children
      )}
      {connecting && <ConnectWorkspaceDialog mode="connect" returning onClose={() => setConnecting(false)} />}
    </>
  );
}
