import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { errorCode } from "@shared/util/errors";

/** No switch turns these bubbles off. */
const QUIET_PREFERENCES = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
  download_bubble: { partial_view_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
};

export async function prepareProfile(profileDir: string): Promise<void> {
  const folder = join(profileDir, "Default");
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(join(folder, "Preferences"), JSON.stringify(QUIET_PREFERENCES), { flag: "wx" }).catch(
    (error) => {
      if (errorCode(error) !== "EEXIST") throw error;
    },
  );
}
