export interface ShipRequest {
  /** The commit message, in every repository that commits. */
  message: string;
  title: string;
  body: string;
  /** By repository name, the untracked files the user chose to commit. */
  newFiles: Record<string, string[]>;
  /** The repositories to ship; all when absent, none when empty. */
  repos?: string[];
}

export type ShipStep = "commit" | "push" | "pullRequest" | "link";

export interface RepoShipResult {
  name: string;
  outcome: "missing" | "shipped" | "unchanged" | "failed";
  failedStep?: ShipStep;
  error?: string;
  pullRequestUrl: string | null;
}

export interface ShipResult {
  repos: RepoShipResult[];
}
