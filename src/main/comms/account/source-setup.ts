/*
 * Opens the place on a Mac where a source is set up: the system's disk access settings for
 * messages and calls, the app itself for the others. On any other platform it throws before it
 * opens anything.
 */
import type { Opener } from "@main/shell/desktop-types";
import type { AccountRequest } from "@shared/comms/account-requests";

type Source = AccountRequest<"cloudSourceSetup">["source"];

const DISK_ACCESS = "x-apple.systempreferences:com.apple.preference.security?Privacy_AllFiles";

/** Where the user lets the comms tool read each source, and what is said when that doesn't open. */
const SETUP: Record<Source, { url: string; refusal?: string }> = {
  messages: { url: DISK_ACCESS },
  calls: { url: DISK_ACCESS },
  whatsapp: { url: "file:///Applications/WhatsApp.app", refusal: "WhatsApp is not installed" },
  voice_memos: {
    url: "file:///System/Applications/VoiceMemos.app",
    refusal: "Voice Memos is unavailable",
  },
};

export async function openSourceSetup(opener: Opener, source: Source): Promise<void> {
  if (process.platform !== "darwin") throw new Error("This source can only be set up on a Mac");
  const { url, refusal } = SETUP[source];
  // Sources without a refusal text pass the opener's own error on. The others replace it with
  // their text and keep it as the cause.
  await opener.openUrl(url).catch((error: unknown) => {
    throw refusal === undefined ? error : new Error(refusal, { cause: error });
  });
}
