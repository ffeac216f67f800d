import { nextTask } from "@renderer/util/time-slices";
import { mergeChunks, resampleLinear, rms, TARGET_SAMPLE_RATE } from "@shared/voice/voice-audio";
import { CAPTURE_PROCESSOR_NAME } from "./capture-processor-name";
import captureWorkletUrl from "./capture-worklet?worker&url";

/** About 85 ms at 48 kHz. */
const LEVEL_CHUNKS = 32;

/** One recording of the microphone. Any stretch of it can be read, during the recording and after. */
export class VoiceRecorder {
  private readonly chunks: Float32Array[] = [];
  private frames = 0;
  private sampleRate = TARGET_SAMPLE_RATE;
  private stream?: MediaStream;
  private context?: AudioContext;
  private source?: MediaStreamAudioSourceNode;
  private capture?: AudioWorkletNode;

  /** When it fails, nothing is left open. */
  async start(): Promise<void> {
    try {
      this.stream = await navigator.mediaDevices.getUserMedia({ audio: true });
      this.context = new AudioContext();
      this.sampleRate = this.context.sampleRate;
      await this.context.audioWorklet.addModule(captureWorkletUrl);
      this.source = this.context.createMediaStreamSource(this.stream);
      this.capture = new AudioWorkletNode(this.context, CAPTURE_PROCESSOR_NAME, {
        numberOfInputs: 1,
        numberOfOutputs: 0,
        channelCount: 1,
        channelCountMode: "explicit",
      });
      this.capture.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
        this.chunks.push(data);
        this.frames += data.length;
      };
      this.source.connect(this.capture);
    } catch (error) {
      this.release();
      throw error;
    }
  }

  getLevel(): number {
    return rms(mergeChunks(this.chunks.slice(-LEVEL_CHUNKS)));
  }

  /** Whether it was that loud at any time. */
  wasLoud(level: number): boolean {
    for (let start = 0; start < this.chunks.length; start += LEVEL_CHUNKS)
      if (rms(mergeChunks(this.chunks.slice(start, start + LEVEL_CHUNKS))) >= level) return true;
    return false;
  }

  frameCount(): number {
    return this.frames;
  }

  /** A copy, which may be handed over to a worker. Made second by second: a whole minute would stall the page. */
  async getPcm16k(from: number, to: number): Promise<Float32Array<ArrayBuffer>> {
    const seconds: Float32Array[] = [];
    for (let start = from; start < to; start += this.sampleRate) {
      const second = this.framesBetween(start, Math.min(to, start + this.sampleRate));
      seconds.push(resampleLinear(second, this.sampleRate, TARGET_SAMPLE_RATE));
      await nextTask();
    }
    return mergeChunks(seconds);
  }

  private framesBetween(from: number, to: number): Float32Array<ArrayBuffer> {
    // Every chunk is one render quantum long.
    const quantum = this.frames / this.chunks.length;
    const first = Math.floor(from / quantum);
    const joined = mergeChunks(this.chunks.slice(first, Math.ceil(to / quantum)));
    return joined.subarray(from - first * quantum, to - first * quantum);
  }

  release(): void {
    this.source?.disconnect();
    this.capture?.disconnect();
    if (this.capture) this.capture.port.onmessage = null;
    for (const track of this.stream?.getTracks() ?? []) track.stop();
    void this.context?.close();
    this.stream = this.context = this.source = this.capture = undefined;
  }
}
