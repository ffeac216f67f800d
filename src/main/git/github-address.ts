const GITHUB_REMOTE = /(?:^|[@/.])github\.com[:/]([^/]+\/[^/]+)$/i;
const PULL_REQUEST_URL = /https?:\/\/github\.com\/[^\s/]+\/[^\s/]+\/pull\/(\d+)/i;

/** "owner/name", from the ssh and the https form alike. */
export function githubRepoFromRemote(url: string | null): string | null {
  return GITHUB_REMOTE.exec((url ?? "").trim().replace(/\.git$/, ""))?.[1] ?? null;
}

export const repositoryOwner = (repo: string | null) => repo?.split("/")[0] || null;

export const extractUrl = (text: string) => /https?:\/\/\S+/.exec(text)?.[0] ?? null;

export const extractGitHubPullRequestUrl = (text: string) => PULL_REQUEST_URL.exec(text)?.[0] ?? null;

export function pullRequestNumberFromUrl(url: string): number | null {
  const digits = PULL_REQUEST_URL.exec(url)?.[1];
  return digits === undefined ? null : Number(digits);
}
