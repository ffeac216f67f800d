/**
 * Ties the processor that the worklet registers to the recorder's node.
 */
export const CAPTURE_PROCESSOR_NAME = "oru-voice-capture";
