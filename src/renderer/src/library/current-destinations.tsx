import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { TurnButtons } from "@renderer/kit/turn-buttons";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { CurrentDestinations as Reply } from "@shared/records/destinations";
import type { ZolModel } from "@shared/records/zol-model";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";

/** How many trips the host looks at for one page of their destinations. */
const TRIPS_PER_PAGE = 100;

type CurrentDestination = Reply["destinations"][number];

interface CurrentDestinationsProps {
  workspaceId: string;
  model: ZolModel;
  /** Tells the reads of one screen from those of another. */
  readKey: string;
  children(destinations: CurrentDestination[]): ReactNode;
}

/** Where the trips lead that have not ended. */
export function CurrentDestinations({ workspaceId, model, readKey, children }: CurrentDestinationsProps) {
  const { t } = useTranslation();
  const [offset, setOffset] = useState(0);
  const [hasMore, setHasMore] = useState(false);
  const { authorityId, workspaceId: home, modelDigest } = model;
  const key = JSON.stringify([readKey, authorityId, home, modelDigest, offset]);
  const { value, error, refresh } = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.currentDestinations(workspaceId, offset),
  );
  // Known from the page before while another one loads.
  if (value && hasMore !== (value.nextOffset !== null)) setHasMore(!hasMore);
  if (error)
    return (
      <Toolbar>
        <ZolErrorMessage error={error} />
        <Button size="short" onClick={refresh}>
          {t("workspaceHub.retry")}
        </Button>
      </Toolbar>
    );
  function goBack() {
    setOffset(Math.max(0, offset - TRIPS_PER_PAGE));
    setHasMore(true);
  }
  return (
    <>
      {value ? (
        <>
          {value.destinations.length > 0 ? (
            children(value.destinations)
          ) : (
            <p className="quiet">{t("destinations.noCurrent")}</p>
          )}
          {value.partialLegs && <p className="small quiet mt-2">{t("destinations.partialLegs")}</p>}
        </>
      ) : (
        <Waiting>{t("workspaceHub.loading")}</Waiting>
      )}
      {(offset > 0 || hasMore) && (
        <TurnButtons
          className="mt-2"
          previous={t("destinations.previousTrips")}
          next={t("destinations.moreTrips")}
          onPrevious={offset > 0 ? goBack : undefined}
          onNext={hasMore ? () => setOffset(value?.nextOffset ?? offset) : undefined}
        />
      )}
    </>
  );
}
