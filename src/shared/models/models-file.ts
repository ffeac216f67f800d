/*
 * Describes what reading and writing the models file can result in, including why a read failed.
 */
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { ModelsConfig } from "./models-config";

export type ModelsFileFormat = "json" | "yaml";

export interface ModelsFileInfo {
  engine: AgentEngineKind;
  file: string;
  name: string;
}

export type ModelsReadFailure =
  | { kind: "unreadable"; detail: string }
  | { kind: "invalid-syntax"; format: ModelsFileFormat; detail: string }
  | { kind: "missing-providers" };

/**
 * No common flag tells the two apart: look for `error` or `config`. Only a failed read carries
 * `raw`.
 */
export type ModelsReadResult =
  | { config: ModelsConfig; location: ModelsFileInfo }
  | { error: string; failure: ModelsReadFailure; raw: string; location: ModelsFileInfo };

export type ModelsWriteResult = { success: true } | { success: false; error: string };
