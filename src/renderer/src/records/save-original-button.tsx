/*
 * Runs `saveOriginal` through `useCall`, which gives the button its busy state and the message
 * below its error.
 */
import { Button } from "@renderer/kit/button";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import { Download } from "lucide-react";
import { useTranslation } from "react-i18next";
import { saveOriginal } from "./save-original";
import { ZolErrorMessage } from "./zol-error-message";

interface SaveOriginalButtonProps {
  workspaceId: string;
  /** A file record. */
  reference: ZolReference;
}

/** Saves the stored file of a file record to where the user picks. */
export function SaveOriginalButton({ workspaceId, reference }: SaveOriginalButtonProps) {
  const { t } = useTranslation();
  const { busy, error, call } = useCall();
  // A "storage" failure arrives here as "not-saved", since `saveOriginal` renames it; calling the
  // bridge directly would bring up the text for the keyring instead.
  return (
    <>
      <Button icon={Download} busy={busy} onClick={() => call(() => saveOriginal(workspaceId, reference))}>
        {t("zol.downloadOriginal")}
      </Button>
      {error && <ZolErrorMessage error={error} />}
    </>
  );
}
