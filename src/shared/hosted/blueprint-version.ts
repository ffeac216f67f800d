import { accepts, boundedList, boundedText, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

const label = boundedText(256, 1);
const instant = boundedText(40).check(z.refine((text) => !Number.isNaN(Date.parse(text))));

const modelSource = z.object({ key: boundedText(200, 1), version: boundedText(100, 1), digest });

/** The compiled source that a record model was built from. */
export type ModelSource = z.infer<typeof modelSource>;

const blueprintEvent = z.object({
  /** Its number in the blueprint's history. */
  event: wholeFrom(1),
  companyVersion: wholeFrom(1),
  kind: z.enum(["installation", "model", "blueprint", "source-upgrade"]),
  sourceId: label,
  sourceLabel: label,
  actor: z.optional(label),
  modelDigest: digest,
  blueprintDigest: digest,
  at: instant,
});

/** A change of a workspace's blueprint. */
export type BlueprintEvent = z.infer<typeof blueprintEvent>;

const pinnedSource = z.object({ key: z.string(), version: z.string(), digest });
const release = { id: z.string(), label: z.string() };

const history = boundedList(blueprintEvent, 50).check(
  z.refine((events) => events.every(({ event }, index) => event > (events[index - 1]?.event ?? 0))),
);

const knownVersion = z
  .object({
    state: z.enum(["current", "update-available", "review-upgrade"]),
    companyVersion: wholeFrom(1),
    /** The workspace runs its company's own variant of the source. */
    custom: z.boolean(),
    source: z.object({ ...release, model: pinnedSource, presentation: pinnedSource }),
    latestAvailable: z.nullable(z.object(release)),
    /** Of all events; the history may hold only the latest. */
    historyCount: z.optional(wholeFrom(0)),
    history: z.optional(history),
  })
  .check(
    z.refine(
      ({ historyCount, history }) => historyCount === undefined || historyCount >= (history?.length ?? 0),
    ),
  );

const unknownVersion = z.object({ state: z.literal("unknown"), label: z.literal("Version unknown") });

export type KnownBlueprintVersion = z.infer<typeof knownVersion>;
export type BlueprintVersion = KnownBlueprintVersion | z.infer<typeof unknownVersion>;

export const validModelSource = accepts(modelSource);
export const validBlueprintVersion = accepts(z.discriminatedUnion("state", [knownVersion, unknownVersion]));
