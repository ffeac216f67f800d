import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile, writeJsonFile } from "@main/storage/json-file";
import { recordOf } from "@shared/util/loose";

interface LabelFileFormat<State> {
  fileName: string;
  /** A missing or damaged file arrives as the empty record. */
  decode(stored: Record<string, unknown>): State;
  encode(state: State): unknown;
  saveFailure: string;
}

/** A file of the data folder that is read once; callers change the state it hands out and then save it. */
export function createLabelFile<State>({ fileName, decode, encode, saveFailure }: LabelFileFormat<State>) {
  let state: Promise<State> | undefined;
  const load = () => {
    state ??= readJsonFile(getGuiDataPath(fileName)).then((stored) => decode(recordOf(stored)));
    return state;
  };
  /** A failed write fails no caller: the change stays in memory and goes out with the next one. */
  const save = async () => {
    const content = encode(await load());
    await writeJsonFile(getGuiDataPath(fileName), content).catch((error) =>
      console.error(saveFailure, error),
    );
  };
  return { load, save };
}

/** The well-formed entries of a stored record. A map, because a session id may be any text, "__proto__" too. */
export function toMap<Value>(
  stored: unknown,
  isValid: (value: unknown) => value is Value,
): Map<string, Value> {
  const entries = Object.entries(recordOf(stored));
  return new Map(entries.filter((entry): entry is [string, Value] => isValid(entry[1])));
}
