import type { CopilotCredentials } from "@shared/assistant/copilot";
import { TYPESAFE_API_KEY_ENV } from "@shared/packages/typesafe";
import { createSerialQueue } from "@shared/util/serial-queue";
import { type CredentialSettings, resolveLauncherCredentials } from "./launcher-credentials";

/**
 * Puts the keys that the user keeps elsewhere into the host's environment, where every later child and every client of
 * an outside service finds them. Each refresh takes back what the one before had put there.
 */
export class ModelCredentials {
  /** By name, the values that stand in the environment because of us. */
  private readonly injected = new Map<string, string>();
  private readonly inTurn = createSerialQueue();

  constructor(
    private readonly env: NodeJS.ProcessEnv = process.env,
    private readonly resolve: typeof resolveLauncherCredentials = resolveLauncherCredentials,
  ) {}

  refresh(settings: CredentialSettings, engine = settings.oruEngine): Promise<CopilotCredentials> {
    return this.inTurn(async () => {
      // A value of our own must not be taken for one that the user launched us with.
      const inherited = { ...this.env };
      this.withdrawFrom(inherited);
      const { env, report } = await this.resolve({
        settings: { ...settings, oruEngine: engine },
        env: inherited,
      });

      this.withdrawFrom(this.env);
      this.injected.clear();
      for (const [name, source] of Object.entries(report.sources)) {
        const value = env[name];
        if (source === "environment" || !value?.trim()) continue;
        this.env[name] = value;
        this.injected.set(name, value);
      }
      const found = report.requiredEnv === undefined ? "engine-managed" : "available";
      return {
        provider: settings.defaultProvider || null,
        model: settings.defaultModel || null,
        sefa: report.ready ? found : "missing",
        ziv: env[TYPESAFE_API_KEY_ENV]?.trim() ? "available" : "missing",
      };
    });
  }

  /** What somebody has changed since is theirs. */
  private withdrawFrom(env: NodeJS.ProcessEnv): void {
    for (const [name, value] of this.injected) if (env[name] === value) delete env[name];
  }
}

export const modelCredentials = new ModelCredentials();
