/*
 * Shows how a ship ended for each repository, with the failed step, the error and the pull request
 * where there are any, and carries successes over from one try to the next. The dialog calls
 * `withEarlierResults` on each reply before it stores the list that `ShipResults` draws.
 */
import { Item, Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { StateMark, type WorkState } from "@renderer/kit/state-mark";
import type { RepoShipResult } from "@shared/linked-tasks/ship";
import { useTranslation } from "react-i18next";
import { PullRequestLink } from "./pull-request-link";

/**
 * Typed by outcome, so that a new outcome doesn't compile until it is given a mark.
 */
const STATES: Record<RepoShipResult["outcome"], WorkState> = {
  shipped: "done",
  unchanged: "idle",
  missing: "stopped",
  failed: "failed",
};

/** What an earlier try got out has nothing left to do in the next, and still counts as shipped. */
export function withEarlierResults(
  results: RepoShipResult[],
  earlier: RepoShipResult[] = [],
): RepoShipResult[] {
  // A failure at the "link" step counts as well: if the next try finds that repository unchanged,
  // it is shown as shipped.
  const gotOut = (name: string) =>
    earlier.some((last) => last.name === name && (last.outcome === "shipped" || last.failedStep === "link"));
  // Only "unchanged" is ever raised; a repository that now fails or is missing keeps that outcome.
  // In a first try `earlier` is empty and nothing changes.
  return results.map((result) =>
    result.outcome === "unchanged" && gotOut(result.name) ? { ...result, outcome: "shipped" } : result,
  );
}

export function ShipResults({ results }: { results: RepoShipResult[] }) {
  const { t } = useTranslation();
  const label = t("repoSets.ship.resultsLabel");
  return (
    <>
      <h3 className="label">{label}</h3>
      <Items aria-label={label}>
        {results.map(({ name, outcome, failedStep, error, pullRequestUrl }) => (
          <Item
            key={name}
            className="py-1"
            lead={<StateMark state={STATES[outcome]} />}
            title={name}
            beside={
              <>
                <span className="small quiet fill">
                  {t(`repoSets.ship.outcome.${outcome}`)}
                  {failedStep && ` · ${t(`repoSets.ship.step.${failedStep}`)}`}
                </span>
                {pullRequestUrl && <PullRequestLink url={pullRequestUrl} name={name} />}
              </>
            }
          >
            {error && (
              <Notice variant="bad" className="mt-1">
                {/* biome-ignore lint/a11y/noNoninteractiveTabindex: what a hook printed may be long, and keys must scroll it */}
                <span className="scroll block max-h-40 whitespace-pre-wrap" tabIndex={0}>
                  {error}
                </span>
              </Notice>
            )}
          </Item>
        ))}
      </Items>
    </>
  );
}
