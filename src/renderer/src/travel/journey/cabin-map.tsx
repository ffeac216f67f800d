/*
 * Draws the rows of a bundled seat map from front to back and highlights the seats it is given.
 * The row's cabin decides which letters are laid out and where the aisles fall, and the row's own
 * list decides which of those seats are visible. A heading appears where the cabin differs from
 * that of the row before.
 */
import { cx } from "@renderer/kit/class-names";
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import cabin from "./assets/sq-a350-ulr-cabin.json";
import { AtlasLink } from "./atlas-link";

/**
 * `columns` holds the letters from left to right, and `afterAisle` those with a gap before them.
 * Business "ADFK" with "DK" reads A, DF, K, and premium economy reads AC, DEFG, HK.
 */
const CABINS = {
  business: { label: "journeyAtlas.businessSeats", columns: "ADFK", afterAisle: "DK" },
  "premium-economy": { label: "journeyAtlas.premiumSeats", columns: "ACDEFGHK", afterAisle: "DH" },
} as const;

/** The published seat map of an aircraft, with the seats of the trip marked. */
export function CabinMap({ seats }: { seats: string[] }) {
  const { t } = useTranslation();
  // Brought to the form of row and letter that the seats are looked up by: " 21k " becomes "21K".
  const marked = new Set(seats.map((seat) => seat.trim().toUpperCase()));
  return (
    <fieldset
      aria-label={t("journeyAtlas.cabinReferenceDescription")}
      className="grid justify-items-center gap-4"
    >
      <div aria-hidden className="grid justify-items-center gap-1">
        <strong>{t("journeyAtlas.cabinFront")}</strong>
        {cabin.rows.map(({ row, cabin: name, seats: present }, at) => {
          // Any cabin name other than "business" gets the premium economy layout.
          const { label, columns, afterAisle } = CABINS[name === "business" ? name : "premium-economy"];
          return (
            <Fragment key={row}>
              {name !== cabin.rows[at - 1]?.cabin && <p className="small quiet mt-3">{t(label)}</p>}
              <div className="flex items-center gap-1" data-row={row}>
                <span className="small quiet figures w-6">{row}</span>
                {[...columns].map((letter) => (
                  <Seat
                    key={letter}
                    letter={letter}
                    exists={present.includes(letter)}
                    isMarked={marked.has(`${row}${letter}`)}
                    afterAisle={afterAisle.includes(letter)}
                  />
                ))}
              </div>
            </Fragment>
          );
        })}
      </div>
      <AtlasLink href={cabin.source}>{t("journeyAtlas.publishedCabin")}</AtlasLink>
    </fieldset>
  );
}

interface SeatProps {
  letter: string;
  /** Otherwise it only keeps the columns in line. */
  exists: boolean;
  isMarked: boolean;
  afterAisle: boolean;
}

function Seat({ letter, exists, isMarked, afterAisle }: SeatProps) {
  // False for a seat that doesn't exist, which makes it invisible but keeps its width. Such a seat
  // isn't highlighted even when a fact names it.
  const isShown = exists && (isMarked ? "bg-accent-fg text-inverse" : "bg-surface-hover text-secondary");
  return (
    <span
      className={cx(
        "small grid size-6 place-items-center rounded-control",
        afterAisle && "ml-5",
        isShown || "invisible",
      )}
      data-seat={exists ? letter : undefined}
      data-marked={(exists && isMarked) || undefined}
    >
      {letter}
    </span>
  );
}
