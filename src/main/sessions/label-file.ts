import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { recordOf } from "@shared/util/loose";
import { createSerialQueue } from "@shared/util/serial-queue";

interface LabelFileFormat<State> {
  fileName: string;
  /** A missing or damaged file arrives as the empty record. */
  decode(stored: Record<string, unknown>): State;
  encode(state: State): unknown;
  saveFailure: string;
}

export interface ChangeOptions {
  /**
   * For what the user hasn't asked for: where it can't be stored, it holds for this run and goes out with the next
   * change.
   */
  lenient?: boolean;
}

/** A file of the data folder that is read once. Its state is never mutated. */
export function createLabelFile<State>({ fileName, decode, encode, saveFailure }: LabelFileFormat<State>) {
  let state: Promise<State> | undefined;
  const load = () => {
    state ??= readJsonFile(getGuiDataPath(fileName)).then((stored) => decode(recordOf(stored)));
    return state;
  };
  const inTurn = createSerialQueue();
  /** Holds once it is stored: a change that can't be fails, and leaves no trace. An edit may answer the same state. */
  const change = (edit: (state: State) => State, { lenient = false }: ChangeOptions = {}) =>
    inTurn(async () => {
      const before = await load();
      const after = edit(before);
      if (after === before) return;
      try {
        await writeJsonFile(getGuiDataPath(fileName), encode(after));
      } catch (error) {
        console.error(saveFailure, error);
        if (!lenient) throw error;
      }
      state = Promise.resolve(after);
    });
  return { load, change };
}

/** The same map where it has no such key. */
export function mapWithout<Value>(map: Map<string, Value>, key: string): Map<string, Value> {
  const rest = new Map(map);
  return rest.delete(key) ? rest : map;
}

/** The well-formed entries of a stored record. A map, because a session id may be any text, "__proto__" too. */
export function toMap<Value>(
  stored: unknown,
  isValid: (value: unknown) => value is Value,
): Map<string, Value> {
  const entries = Object.entries(recordOf(stored));
  return new Map(entries.filter((entry): entry is [string, Value] => isValid(entry[1])));
}
