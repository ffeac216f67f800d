/** What the topic service takes, with room for the last second and for the rest of the request. */
const MAX_BYTES = 9_000_000;
export const MAX_RECORDING_MB = MAX_BYTES / 1_000_000;
const PIECE_MS = 1000;

export interface SoundRecording {
  sound: Blob;
  /** It was stopped because more could never be saved. */
  isFull: boolean;
}

/** Records the microphone until the returned function is called, or until no more could be saved. */
export async function recordSound(onEnd: (recording: SoundRecording) => void): Promise<() => void> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  try {
    return recordStream(stream, onEnd);
  } catch (error) {
    release(stream);
    throw error;
  }
}

/** Otherwise the microphone stays on. */
function release(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

function recordStream(stream: MediaStream, onEnd: (recording: SoundRecording) => void): () => void {
  const recorder = new MediaRecorder(stream);
  const pieces: Blob[] = [];
  let size = 0;
  const stop = () => {
    if (recorder.state !== "inactive") recorder.stop();
  };
  recorder.ondataavailable = ({ data }) => {
    if (data.size > 0) pieces.push(data);
    size += data.size;
    if (size >= MAX_BYTES) stop();
  };
  recorder.onstop = () => {
    release(stream);
    onEnd({ sound: new Blob(pieces, { type: recorder.mimeType }), isFull: size >= MAX_BYTES });
  };
  recorder.start(PIECE_MS);
  return stop;
}
