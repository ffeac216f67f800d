/*
 * Shows a journey in a dialog, one scene at a time, with its picture, text and facts. The index in
 * `chapter` is the one state behind it: the numbered buttons set it directly, and the footer
 * buttons and arrow keys move it by one. The scene is looked up from that index on each render. A
 * focused element that turns by the arrow keys itself keeps them.
 */
import { Button } from "@renderer/kit/button";
import { DialogOverlay, DialogSheet } from "@renderer/kit/dialog";
import { Fact, Facts } from "@renderer/kit/facts";
import { IconButton } from "@renderer/kit/icon-button";
import type { TextKey } from "@shared/i18n/translate";
import type { JourneyFact, JourneyManifest, JourneyScene } from "@shared/records/journey";
import { ChevronLeft, ChevronRight, X } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Art } from "./art";
import styles from "./journey-atlas-viewer.module.css";

interface JourneyAtlasViewerProps {
  manifest: JourneyManifest;
  /**
   * Called by the close button and when the overlay is dismissed. The owner has to take the viewer
   * away.
   */
  onClose(): void;
}

/**
 * Other keys have no entry, give undefined and are ignored by the handler.
 */
const KEY_STEPS = new Map([
  ["ArrowLeft", -1],
  ["ArrowRight", 1],
]);

/** Tells the journey of one item of a trip, chapter by chapter. */
export function JourneyAtlasViewer({ manifest, onClose }: JourneyAtlasViewerProps) {
  const { t } = useTranslation();
  const [chapter, setChapter] = useState(0);
  const { title, scenes } = manifest;
  const last = scenes.length - 1;
  // Undefined when the manifest has no scenes, and the chapter's part of the dialog is then left
  // out.
  const scene = scenes[chapter];

  useEffect(() => {
    function onKeyDown({ key, target }: KeyboardEvent) {
      const step = KEY_STEPS.get(key);
      // `ExteriorModel` carries this attribute. Without the check, one press would turn the
      // aircraft and also leave the chapter that shows it.
      const isTurning = target instanceof Element && target.matches("[data-turned-by-keys]");
      // Held between the first and the last chapter: a left arrow at 0 gives -1 and is brought
      // back to 0. The update starts from the current value, so the listener needn't be replaced
      // whenever the chapter changes.
      if (step && !isTurning) setChapter((current) => Math.min(Math.max(current + step, 0), last));
    }
    // A dialog keeps the arrow keys to itself.
    window.addEventListener("keydown", onKeyDown, true);
    // The capture flag must be the same as when adding, or the listener would stay on the window
    // after the dialog is gone.
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, [last]);

  return (
    <DialogOverlay onDismiss={onClose}>
      <DialogSheet className={styles.viewer} aria-label={t("journeyAtlas.explore")}>
        <header>
          <div className="titles">
            <p className="small quiet">{t("journeyAtlas.advisorPreview")}</p>
            <h2 className="title">{title}</h2>
          </div>
          <IconButton icon={X} label={t("journeyAtlas.close")} onClick={() => onClose()} data-autofocus />
        </header>
        <nav aria-label={t("journeyAtlas.chapters")} className="flex flex-wrap gap-1 px-6 py-3">
          {scenes.map((each, at) => (
            <Button
              key={each.id}
              variant={at === chapter ? undefined : "bare"}
              aria-current={at === chapter ? "step" : undefined}
              onClick={() => setChapter(at)}
            >
              {`${at + 1}. ${each.title}`}
            </Button>
          ))}
        </nav>
        {scene && (
          <div className={styles.chapter}>
            <Art scene={scene} />
            <section>
              <p className="small quiet">
                {t("journeyAtlas.chapterCount", { current: chapter + 1, total: scenes.length })}
              </p>
              <h3 className="title">{scene.title}</h3>
              <p className="read mt-2 mb-6 wrap-anywhere">{scene.fallback}</p>
              <SceneFacts facts={scene.facts} />
            </section>
          </div>
        )}
        <footer>
          <Button icon={ChevronLeft} disabled={chapter === 0} onClick={() => setChapter(chapter - 1)}>
            {t("journeyAtlas.previous")}
          </Button>
          <Button disabled={chapter === last} onClick={() => setChapter(chapter + 1)}>
            {t("journeyAtlas.next")}
            <ChevronRight className="icon" />
          </Button>
        </footer>
      </DialogSheet>
    </DialogOverlay>
  );
}

/**
 * Shown in the label of each fact, so that a reader can tell an illustration from something
 * verified by a booking. The type demands a text for every kind of evidence.
 */
const EVIDENCE: Record<JourneyFact["evidence"], TextKey> = {
  illustrative: "journeyAtlas.evidenceIllustrative",
  "published-reference": "journeyAtlas.evidencePublished",
  "trip-recorded": "journeyAtlas.evidenceRecorded",
  "booking-verified": "journeyAtlas.evidenceVerified",
};

function SceneFacts({ facts }: Pick<JourneyScene, "facts">) {
  const { t } = useTranslation();
  if (facts.length === 0) return <p className="quiet">{t("journeyAtlas.noDetails")}</p>;
  // A key in camel case is split for reading: "seatNumber" becomes "seat Number". The position
  // serves as the React key because several facts may share the same `key`, such as two seats.
  return (
    <Facts variant="stacked">
      {facts.map(({ key, value, evidence, source }, at) => (
        <Fact key={at} label={`${key.replace(/[A-Z]/g, " $&")} · ${t(EVIDENCE[evidence])}`}>
          {value}
          <span className="small quiet block">{t("journeyAtlas.source", { source })}</span>
        </Fact>
      ))}
    </Facts>
  );
}
