const GITHUB_REMOTE = /(?:^|[@/.])github\.com[:/]([^/]+\/[^/]+)$/i;
const PULL_REQUEST_URL = /https?:\/\/github\.com\/[^\s/]+\/(?<repo>[^\s/]+)\/pull\/(?<number>\d+)/i;
/** Of the ssh and the https form; not a folder of this machine, which may be called anything. */
const HOSTED_REMOTE = /^(?!file:)[^/\\]{2,}:/i;

/** "owner/name", from the ssh and the https form alike. */
export function githubRepoFromRemote(url: string | null): string | null {
  return GITHUB_REMOTE.exec((url ?? "").trim().replace(/\.git$/, ""))?.[1] ?? null;
}

export const repositoryOwner = (repo: string | null) => repo?.split("/")[0] || null;

export const extractUrl = (text: string) => /https?:\/\/\S+/.exec(text)?.[0] ?? null;

function hostedName(remoteUrl: string): string[] {
  const name = HOSTED_REMOTE.test(remoteUrl) && remoteUrl.toLowerCase().split(/[/:]/).findLast(Boolean);
  return name ? [name.replace(/\.git$/, "")] : [];
}

/**
 * The first pull request in a text. With a repository's remotes, the first that can be its own: by the name, which
 * a fork shares with its source. Where no remote tells the name, any can.
 */
export function extractGitHubPullRequestUrl(text: string, remoteUrls: readonly string[] = []): string | null {
  const names = remoteUrls.flatMap(hostedName);
  for (const { 0: url, groups } of text.matchAll(new RegExp(PULL_REQUEST_URL, "gi"))) {
    if (names.length === 0 || names.includes(groups?.repo?.toLowerCase() ?? "")) return url;
  }
  return null;
}

export function pullRequestNumberFromUrl(url: string): number | null {
  const digits = PULL_REQUEST_URL.exec(url)?.groups?.number;
  return digits === undefined ? null : Number(digits);
}
