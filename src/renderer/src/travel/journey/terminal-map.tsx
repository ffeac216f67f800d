/*
 * Draws a terminal's footprint with a dot for each gate, and a ring and a label around the
 * selected one. The shapes and positions come already projected to the units of this drawing, so
 * the component only looks up the gate and places the marks.
 */
import { useTranslation } from "react-i18next";
import { AtlasLink } from "./atlas-link";
import { ATLAS_LINKS } from "./atlas-links";
import { FOOTPRINT, GATES, gateCalled, MAP_SOURCE } from "./terminal-geometry";

/** The footprint of a terminal, with one gate marked. */
export function TerminalMap({ gate }: { gate?: string }) {
  const { t } = useTranslation();
  // Compared without regard to case or outer spaces. A missing or unknown name gives undefined,
  // and the ring and label are left out.
  const selected = gateCalled(gate);
  const name = selected
    ? t("journeyAtlas.mapWithGate", { gate: selected.ref })
    : t("journeyAtlas.mapWithoutGate");
  // The projected map covers 24 to 676 across and 24 to 426 down, which leaves the attribution at
  // 438 below it. A change of the view box has to keep to those numbers.
  return (
    <div>
      <svg viewBox="0 0 700 450" className="w-full">
        <title>{name}</title>
        <path d={FOOTPRINT} className="fill-surface-hover stroke-muted" strokeWidth={3} />
        {GATES.map(({ ref, x, y }) => (
          <circle key={ref} cx={x} cy={y} r={2.5} className="fill-secondary" />
        ))}
        {selected && (
          <>
            <circle
              cx={selected.x}
              cy={selected.y}
              r={11}
              className="fill-none stroke-accent-fg"
              strokeWidth={3}
            />
            <text
              x={selected.x + 14}
              y={selected.y - 13}
              className="fill-primary"
              fontSize={15}
              fontWeight="bold"
            >
              {selected.ref}
            </text>
          </>
        )}
        <AtlasLink href={ATLAS_LINKS.map}>
          <text x={24} y={438} fontSize={12} className="fill-secondary underline">
            {t("journeyAtlas.sourceAttribution")}
          </text>
        </AtlasLink>
      </svg>
      <p className="small quiet">{MAP_SOURCE}</p>
    </div>
  );
}
