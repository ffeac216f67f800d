import { type Row, row, rows, str } from "../replies";

/** The key of a change to the topic itself; every other key is that of a claim. */
export const TOPIC_KEY = "$topic";

export const currentVersion = (view: Row): Row => row(view.topic);

/** Title, scope and sources, as last accepted. */
export const metadataOf = (version: Row): Row => row(row(version.payload).topic);

/** By key, in the order in which they are shown. */
export const claimsOf = (version: Row): Row => row(row(version.payload).claims);

export const sourceIds = (value: unknown): string[] => (Array.isArray(value) ? value.map(str) : []);

export const changesOf = (proposal: Row): Row[] => rows(row(proposal.payload).changes);

export const pendingProposals = (view: Row): Row[] =>
  rows(view.proposals).filter(({ state }) => state !== "accept" && state !== "reject");

/** A look at the past, where nothing can be changed. */
export const isHistorical = (view: Row): boolean => Boolean(view.cutoff);

/** What is entered as a local date and time, as the service takes it. */
export const utcTime = (local: string): string => new Date(local).toISOString();
