import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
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
  const { authorityId, workspaceId: home, modelDigest } = model;
  const key = JSON.stringify([readKey, authorityId, home, modelDigest, offset]);
  const { value, error, loading, refresh } = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.currentDestinations(workspaceId, offset),
  );
  if (error)
    return (
      <Toolbar>
        <ZolErrorMessage error={error} />
        <Button size="short" onClick={refresh}>
          {t("workspaceHub.retry")}
        </Button>
      </Toolbar>
    );
  if (!value) return <Waiting>{t("workspaceHub.loading")}</Waiting>;
  const { destinations, partialLegs, nextOffset } = value;
  return (
    <>
      {destinations.length > 0 ? (
        children(destinations)
      ) : (
        <p className="quiet">{t("destinations.noCurrent")}</p>
      )}
      {partialLegs && <p className="small quiet mt-2">{t("destinations.partialLegs")}</p>}
      {(offset > 0 || nextOffset !== null) && (
        <Toolbar className="mt-2">
          <Button
            size="short"
            disabled={offset === 0 || loading}
            onClick={() => setOffset(Math.max(0, offset - TRIPS_PER_PAGE))}
          >
            {t("destinations.previousTrips")}
          </Button>
          <Button
            size="short"
            disabled={nextOffset === null || loading}
            onClick={() => nextOffset !== null && setOffset(nextOffset)}
          >
            {t("destinations.moreTrips")}
          </Button>
        </Toolbar>
      )}
    </>
  );
}
