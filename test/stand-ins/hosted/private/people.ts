/*
 * Keeps the people of an account's directory, each stored as one record with its contact points,
 * details and photo. A change reads the record with find, builds a new one from its parts and
 * writes it back whole with save. Bodies go through parse, which refuses what the strict schemas
 * do not know. Additions answer with the new entry, changes and removals with an empty object.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type Call, Picture } from "../exchange";
import { insist, insistFound } from "../refusal";
import type { State } from "../state";

/**
 * 5,242,880 bytes, counted before the photo is turned into base64.
 */
const MAX_PHOTO_BYTES = 5 * 1024 * 1024;
const MAX_LISTED = 100;

const labels = z.array(z.string().trim().min(1).max(80)).max(8);
const newPerson = z.strictObject({ name: z.string().trim().min(1).max(200) });
const newPoint = z.strictObject({
  kind: z.enum(["email", "phone", "impp"]),
  value: z.string().trim().min(1).max(512),
  labels: labels.default([]),
});
/**
 * Only labels can be changed: a kind or value in the body is refused, and the list sent replaces
 * the old one.
 */
const pointChange = z.strictObject({ labels });
const detailChange = z.strictObject({
  label: z.string().default(""),
  displayValue: z.string().min(1).max(1_000),
  valueJson: z.record(z.string(), z.unknown()).default({}),
});
/**
 * The kind is set once: detailChange lacks it, so a later change that sends one is refused.
 */
const newDetail = detailChange.extend({ kind: z.string().min(1).max(80) });

/** What is known of where an entry of a person comes from. */
const entry = () => ({
  id: randomUUID(),
  sourceProvider: "",
  sourceObservedAt: "",
  verification: "unverified",
  createdAt: new Date().toISOString(),
  updatedAt: new Date().toISOString(),
});

type Point = z.output<typeof newPoint> & ReturnType<typeof entry>;
type Detail = z.output<typeof newDetail> & ReturnType<typeof entry>;

export interface DirectoryPerson {
  person: { id: string; name: string };
  points: Point[];
  details: Detail[];
  /** In base64. */
  photo?: string;
}

function parse<Schema extends z.ZodType>(schema: Schema, body: unknown): z.output<Schema> {
  const { success, data } = schema.safeParse(body);
  insist(success);
  return data;
}

const find = (accounts: State, id: string) => insistFound(accounts.get<DirectoryPerson>("person", id));
/**
 * Replaces the stored record, so callers must pass on the parts they do not change, the photo
 * among them.
 */
const save = (accounts: State, person: DirectoryPerson) => accounts.set("person", person.person.id, person);

function addPerson(accounts: State, name: string, id: string = randomUUID()): DirectoryPerson {
  const person = { person: { id, name }, points: [], details: [] };
  save(accounts, person);
  return person;
}

/** The first people of an account. */
export function seedPeople(accounts: State): void {
  // With fixed ids, seeding twice overwrites these two people instead of adding more.
  const ada = addPerson(accounts, "Ada Moreau", "hosted-ada");
  const email = { kind: "email" as const, value: "ada@example.test", labels: ["work"] };
  const birthday = { kind: "birthday", label: "", displayValue: "4 May", valueJson: { value: "4 May" } };
  save(accounts, { ...ada, points: [{ ...entry(), ...email }], details: [{ ...entry(), ...birthday }] });
  addPerson(accounts, "Ben Carter", "hosted-ben");
}

/** A name is found by any part of it. */
export function listPeople(accounts: State, { query }: Call) {
  const wanted = (query.get("q") ?? "").toLowerCase();
  // A limit of 20 gives 20, while a limit of 500 or none at all gives 100.
  const limit = Math.min(Number(query.get("limit") ?? MAX_LISTED), MAX_LISTED);
  const people = accounts.all<DirectoryPerson>("person").map(({ person }) => person);
  // The limit is applied after the filter, so it counts matches.
  return { people: people.filter(({ name }) => name.toLowerCase().includes(wanted)).slice(0, limit) };
}

export const createPerson = (accounts: State, { body }: Call) => ({
  person: addPerson(accounts, parse(newPerson, body).name).person,
});

export function readPerson(accounts: State, id: string) {
  // The photo itself stays out of the answer, which says only whether there is one.
  const { photo, ...person } = find(accounts, id);
  return { ...person, photoAvailable: photo !== undefined };
}

export const readPhoto = (accounts: State, id: string) =>
  new Picture(Buffer.from(insistFound(find(accounts, id).photo), "base64"));

export function changePhoto(accounts: State, id: string, { method, bytes }: Call) {
  // Both ways start from the record without its photo: PUT adds the new one, and any other method
  // leaves it off.
  const { photo, ...person } = find(accounts, id);
  if (method === "PUT") {
    insist(bytes.length > 0 && bytes.length <= MAX_PHOTO_BYTES);
    save(accounts, { ...person, photo: bytes.toString("base64") });
  } else save(accounts, person);
  return {};
}

export function addPoint(accounts: State, id: string, { body }: Call) {
  const person = find(accounts, id);
  // The strict schema lets no id or date through, so the body cannot replace those that entry
  // made.
  const point = { ...entry(), ...parse(newPoint, body) };
  save(accounts, { ...person, points: [...person.points, point] });
  return { point };
}

export function addDetail(accounts: State, id: string, { body }: Call) {
  const person = find(accounts, id);
  const detail = { ...entry(), ...parse(newDetail, body) };
  save(accounts, { ...person, details: [...person.details, detail] });
  return { detail };
}

/** The entries with one changed, or without it. */
function changed<Entry extends { id: string }>(
  entries: Entry[],
  id: string,
  change?: Partial<Entry>,
): Entry[] {
  // Without this check an unknown id would leave the entries as they are and look like a success.
  insistFound(entries.find((each) => each.id === id));
  if (!change) return entries.filter((each) => each.id !== id);
  const updatedAt = new Date().toISOString();
  return entries.map((each) => (each.id === id ? { ...each, ...change, updatedAt } : each));
}

export function changePoint(accounts: State, id: string, pointId: string, { method, body }: Call) {
  const person = find(accounts, id);
  // An undefined change tells changed to remove the point.
  const change = method === "PATCH" ? parse(pointChange, body) : undefined;
  save(accounts, { ...person, points: changed(person.points, pointId, change) });
  return {};
}

export function changeDetail(accounts: State, id: string, detailId: string, { method, body }: Call) {
  const person = find(accounts, id);
  const change = method === "PATCH" ? parse(detailChange, body) : undefined;
  save(accounts, { ...person, details: changed(person.details, detailId, change) });
  return {};
}
