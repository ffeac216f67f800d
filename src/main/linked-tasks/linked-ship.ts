import {
  GIT_LINKED_SHIP_OPERATIONS,
  type LinkedShipOperations,
} from "@main/workspaces/linked/git-operations";
import type { RepoShipResult, ShipRequest, ShipResult } from "@shared/linked-tasks/ship";
import { errorMessage } from "@shared/util/errors";
import type { LinkedRepo } from "@shared/workspaces/linked-task";
import { type PullRequestLink, withLinkedPullRequests } from "./linked-pull-requests";
import { shipRepository } from "./ship-repository";

type RepoPullRequest = PullRequestLink & { workPath: string };

/** The main change lands last. */
function shipOrder(repos: readonly LinkedRepo[]): LinkedRepo[] {
  return [...repos.filter(({ role }) => role !== "main"), ...repos.filter(({ role }) => role === "main")];
}

async function openPullRequestUrl(workPath: string, git: LinkedShipOperations): Promise<string | null> {
  const status = (await git.exists(workPath)) ? await git.status(workPath).catch(() => null) : null;
  return status?.openPullRequest?.url ?? null;
}

/** Those of the repositories left out of this ship count too. */
async function collectPullRequests(
  repos: readonly LinkedRepo[],
  results: ReadonlyMap<string, RepoShipResult>,
  git: LinkedShipOperations,
): Promise<RepoPullRequest[]> {
  const links: RepoPullRequest[] = [];
  for (const { name, workPath } of repos) {
    const result = results.get(name);
    const url = result ? result.pullRequestUrl : await openPullRequestUrl(workPath, git);
    if (url) links.push({ name, url, workPath });
  }
  return links;
}

async function linkToOthers(link: RepoPullRequest, all: RepoPullRequest[], git: LinkedShipOperations) {
  const body = await git.readPullRequestBody(link.workPath, link.url);
  const others = all.filter((other) => other !== link);
  await git.updatePullRequestBody(link.workPath, link.url, withLinkedPullRequests(body, others));
}

/** Ships one repository after another, then has every pull request list the others. A failure is a result. */
export async function shipLinkedTask(
  repos: readonly LinkedRepo[],
  request: ShipRequest,
  operations = GIT_LINKED_SHIP_OPERATIONS,
): Promise<ShipResult> {
  // One that was merged a moment ago would take what is new for its own.
  operations.forgetPullRequests();
  const ordered = shipOrder(repos);
  const results = new Map<string, RepoShipResult>();
  for (const repo of ordered.filter(({ name }) => request.repos?.includes(name) ?? true)) {
    results.set(repo.name, await shipRepository(repo, request, operations));
  }

  const links = await collectPullRequests(ordered, results, operations);
  for (const link of links.length > 1 ? links : []) {
    const { name, url: pullRequestUrl } = link;
    await linkToOthers(link, links, operations).catch((error) => {
      results.set(name, {
        name,
        outcome: "failed",
        failedStep: "link",
        error: errorMessage(error),
        pullRequestUrl,
      });
    });
  }
  return { repos: [...results.values()] };
}
