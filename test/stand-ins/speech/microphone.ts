// A sound file in place of the microphone, by the browser's own switches.
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { debuggableBrowser } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";

const RATE = 16_000;
const SYLLABLES_PER_SECOND = 4;

/** Syllables with a gliding pitch: the browser takes a steady tone for noise and fades it out. */
function voice(seconds: number): number[] {
  let phase = 0;
  return Array.from({ length: seconds * RATE }, (_, index) => {
    const time = index / RATE;
    phase += (2 * Math.PI * (160 + 50 * Math.sin(7 * time))) / RATE;
    const vowel = [1, 2, 3, 4, 5].reduce((sum, harmonic) => sum + Math.sin(harmonic * phase) / harmonic, 0);
    return 0.3 * vowel * (0.4 + 0.6 * Math.abs(Math.sin(Math.PI * SYLLABLES_PER_SECOND * time)));
  });
}

const silence = (seconds: number) => Array<number>(seconds * RATE).fill(0);

function wavFile(samples: number[]): Buffer {
  const data = Buffer.from(Int16Array.from(samples, (sample) => sample * 0x7fff).buffer);
  const header = Buffer.from("RIFF....WAVEfmt ....................data....");
  // The sizes, then: uncompressed and mono, the rate, bytes a second, 2 bytes and 16 bits a sample.
  const fields = {
    4: data.length + 36,
    16: 16,
    40: data.length,
    20: 0x1_0001,
    24: RATE,
    28: RATE * 2,
    32: 0x10_0002,
  };
  for (const [offset, value] of Object.entries(fields)) header.writeUInt32LE(value, Number(offset));
  return Buffer.concat([header, data]);
}

/** A browser whose microphone hears, each time it is opened, these seconds of speech and of silence in turn. */
export function browserThatHears(...seconds: number[]): string {
  const folder = tempDir("microphone");
  const sound = join(folder, "sound.wav");
  const stretches = seconds.map((length, index) => (index % 2 ? silence(length) : voice(length)));
  // After its end, the browser repeats the file's last moment for ever.
  writeFileSync(sound, wavFile([...stretches.flat(), ...silence(1)]));
  const wrapper = join(folder, "browser");
  const switches = `--use-fake-device-for-media-stream "--use-file-for-fake-audio-capture=${sound}%noloop"`;
  writeFileSync(wrapper, `#!/bin/sh\nexec "${debuggableBrowser()}" ${switches} "$@"\n`, { mode: 0o755 });
  return wrapper;
}
