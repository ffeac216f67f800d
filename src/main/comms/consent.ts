import { rm } from "node:fs/promises";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { recordOf, stringOf } from "@shared/util/loose";

interface CommsAiConsent {
  /** Whether the judgment service may see the user's mail, to sort it. */
  gmail: boolean;
  grantedAt: string | null;
}

const NOT_GRANTED: CommsAiConsent = { gmail: false, grantedAt: null };

/** The file is there only while the consent holds. */
export class CommsAiConsentService {
  constructor(private readonly path: string) {}

  async status(): Promise<CommsAiConsent> {
    const { gmail, grantedAt } = recordOf(await readJsonFile(this.path));
    return gmail === true ? { gmail, grantedAt: stringOf(grantedAt) ?? null } : NOT_GRANTED;
  }

  async grantGmail(): Promise<CommsAiConsent> {
    const consent = { gmail: true, grantedAt: new Date().toISOString() };
    await writeJsonFile(this.path, consent);
    return consent;
  }

  async revoke(): Promise<CommsAiConsent> {
    await rm(this.path, { force: true });
    return NOT_GRANTED;
  }
}
