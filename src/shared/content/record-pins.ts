/*
 * Checks a list of pinned records: its length, each entry, and that no record occurs twice.
 */
import { accepts, areDistinct, boundedList, boundedText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { zolIdentity, zolReference } from "./workspace-references";

export const MAX_PINS = 200;

const recordPin = z.object({ reference: zolReference, title: boundedText(500, 1) });

/** A record that the user keeps at hand. */
export type RecordPin = z.infer<typeof recordPin>;

/**
 * Titles don't count here: one record under two titles makes the whole list invalid.
 */
const recordPins = boundedList(recordPin, MAX_PINS).check(
  z.refine((pins) => areDistinct(pins.map(({ reference }) => zolIdentity(reference)))),
);

export const validRecordPins = accepts(recordPins);
