/** In Hz; every speech model is given this. */
export const TARGET_SAMPLE_RATE = 16_000;

/** Loudness: the root of the mean square. */
export function rms(frame: Float32Array): number {
  if (frame.length === 0) return 0;
  return Math.sqrt(frame.reduce((sum, sample) => sum + sample * sample, 0) / frame.length);
}

/** Always a new list, also for a single chunk. */
export function mergeChunks(chunks: Float32Array[]): Float32Array<ArrayBuffer> {
  const merged = new Float32Array(chunks.reduce((length, chunk) => length + chunk.length, 0));
  let offset = 0;
  for (const chunk of chunks) {
    merged.set(chunk, offset);
    offset += chunk.length;
  }
  return merged;
}

export function resampleLinear(
  input: Float32Array<ArrayBuffer>,
  inputRate: number,
  targetRate: number,
): Float32Array<ArrayBuffer> {
  if (inputRate === targetRate) return input;
  const ratio = inputRate / targetRate;
  const output = new Float32Array(Math.round(input.length / ratio));
  for (let index = 0; index < output.length; index++) {
    const position = index * ratio;
    const left = Math.floor(position);
    const fraction = position - left;
    const before = input[left] ?? 0;
    output[index] = before * (1 - fraction) + (input[left + 1] ?? before) * fraction;
  }
  return output;
}
