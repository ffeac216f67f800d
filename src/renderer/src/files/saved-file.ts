import { createEmitter } from "@shared/util/emitter";

/** Tells of each file that the user has saved in the editor, with its text as the disk has it. */
export const savedFile = createEmitter<[path: string, content: string]>();
