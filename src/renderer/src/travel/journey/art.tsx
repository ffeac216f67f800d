/*
 * Chooses the picture for a scene of a journey and puts a caption below it, with a link to the
 * source for some assets. The picture depends on the scene's kind together with its asset id,
 * while the caption depends on the asset id. A pair that isn't known ends in a line of text for
 * its kind. Gates and seats to be marked are taken from the scene's facts.
 */
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import type { TextKey } from "@shared/i18n/translate";
import type { JourneyScene } from "@shared/records/journey";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import aircraftModel from "./assets/a350-generic.glb?url&no-inline";
import aircraftOutline from "./assets/a350-outline.svg?inline";
import carCutaway from "./assets/xl-seating-reference.svg?inline";
import { AtlasLink } from "./atlas-link";
import { ATLAS_LINKS } from "./atlas-links";
import { CabinMap } from "./cabin-map";
import { ExteriorModel } from "./exterior-model";
import { unambiguousGate } from "./terminal-geometry";
import { TerminalMap } from "./terminal-map";

/**
 * An asset that isn't listed here is captioned as an illustrative view, so a picture of something
 * real needs its own entry.
 */
const CAPTIONS = new Map<string, TextKey>([
  ["sq-a350-ulr-cabin", "journeyAtlas.cabinReference"],
  ["jfk-t4-map", "journeyAtlas.mapDescription"],
]);

/** What a chapter shows beside its facts. */
export function Art({ scene }: { scene: JourneyScene }) {
  const { t } = useTranslation();
  const { kind, assetId } = scene;
  return (
    <figure className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <Picture scene={scene} />
      <figcaption className="small quiet flex flex-wrap justify-between gap-x-4">
        {t(CAPTIONS.get(assetId) ?? "journeyAtlas.illustrativeView")}
        {kind === "aircraft" && assetId === "a350-generic" && (
          <AtlasLink href={ATLAS_LINKS.aircraftModel}>
            {t("journeyAtlas.aircraftSource", { author: ORU_DESKTOP_PRODUCT_NAME })}
          </AtlasLink>
        )}
        {assetId === "xl-seating-reference" && (
          <AtlasLink href={ATLAS_LINKS.ride}>{t("journeyAtlas.uberCapacity")}</AtlasLink>
        )}
      </figcaption>
    </figure>
  );
}

/**
 * A route is left out because it is drawn without an asset and can't be unavailable. The type
 * demands a text for any other kind that is added.
 */
const UNAVAILABLE: Record<Exclude<JourneyScene["kind"], "route">, TextKey> = {
  vehicle: "journeyAtlas.vehicleUnknown",
  terminal: "journeyAtlas.terminalFallback",
  cabin: "journeyAtlas.cabinFallback",
  vehicleCabin: "journeyAtlas.cabinFallback",
  aircraft: "journeyAtlas.aircraftFallback",
};

/**
 * The route returns first, which also narrows `kind` to the keys of `UNAVAILABLE` for the default
 * case.
 */
function Picture({ scene }: { scene: JourneyScene }): ReactNode {
  const { t } = useTranslation();
  const { kind, assetId, facts } = scene;
  if (kind === "route") return <RouteDrawing />;
  // Kind and asset must fit together: "vehicle generic-xl" draws the car, but "cabin generic-xl"
  // falls through to the text for cabins.
  switch (`${kind} ${assetId}`) {
    case "aircraft a350-generic":
      return (
        <ExteriorModel
          kind="aircraft"
          aircraftUrl={aircraftModel}
          fallback={<img src={aircraftOutline} alt={t("journeyAtlas.aircraftOutline")} className="w-full" />}
        />
      );
    case "vehicle generic-xl":
      return <ExteriorModel kind="vehicle" fallback={<CarOutline />} />;
    case "vehicleCabin xl-seating-reference":
      return <img src={carCutaway} alt={t("journeyAtlas.vehicleCutaway")} className="w-full" />;
    case "terminal jfk-t4-map":
      // Facts that name different gates give undefined, and the map is then drawn without a mark.
      return <TerminalMap gate={unambiguousGate(scene)} />;
    case "cabin sq-a350-ulr-cabin":
      // A scene can hold several seat facts, one for each traveller for instance, and their values
      // are passed on together.
      return <CabinMap seats={facts.filter(({ key }) => key === "seat").map(({ value }) => value)} />;
    default:
      return <p className="quiet">{t(UNAVAILABLE[kind])}</p>;
  }
}

function RouteDrawing() {
  return (
    <svg viewBox="0 0 500 300" className="w-full" role="img" aria-label="Illustrative route">
      <path
        d="M72 235 C130 100 220 260 305 108 S420 76 440 53"
        className="fill-none stroke-accent-fg"
        strokeWidth={5}
        strokeDasharray="12 11"
      />
      <circle cx={72} cy={235} r={13} className="fill-accent-fg" />
      <circle cx={440} cy={53} r={13} className="fill-accent-fg" />
    </svg>
  );
}

/**
 * The car lies on its side in the drawing, so columns are y positions and rows are x positions.
 * With seats 44 high, the columns cover 94 to 138 and 162 to 206, evenly about the middle of the
 * body at 150.
 */
const SEAT_COLUMNS = [94, 162];
const SEAT_ROWS = [150, 228, 306];

/** From above, in place of the car that can be turned. */
function CarOutline() {
  return (
    <svg viewBox="0 0 500 300" className="w-full" aria-hidden>
      <rect
        x={60}
        y={60}
        width={380}
        height={180}
        rx={54}
        className="fill-surface-hover stroke-muted"
        strokeWidth={4}
      />
      {SEAT_ROWS.flatMap((x) =>
        SEAT_COLUMNS.map((y) => (
          <rect key={`${x} ${y}`} x={x} y={y} width={44} height={44} rx={9} className="fill-muted" />
        )),
      )}
    </svg>
  );
}
