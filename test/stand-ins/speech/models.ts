// A repository for each family of speech models, with the files, inputs and outputs of a real one and a few KB of
// weights. Each model says "hello world" to sound and "quiet" to silence; Whisper, told to expect Chinese, says "你好".
import { CAST_TO_FLOAT, type Graph, type Node, onnxModel } from "./onnx";

/**
 * The content of each file, by its path in the repository.
 */
export type Repository = Record<string, Buffer | string>;
/**
 * For a token, the one that should follow it.
 */
type NextToken = Record<string, string>;

/**
 * For models that get the waveform itself: Moonshine's encoder and Parakeet's preprocessor.
 */
const LOUD_SAMPLE = 0.02;
/** In Whisper's spectrogram silence is -1.5, and speech about 1. */
const LOUD_MEL = 0;

/** Gives 1 where the input's peak is above the threshold and 0 elsewhere, in the given shape. */
function listener(input: string, output: string, threshold: number, shape = [1, 1, 1]): Graph {
  // ReduceMax without axes takes the peak of the whole input as a single number, so one loud
  // sample is enough. With the threshold 0.02, a peak of 0.3 gives 1, and a peak of exactly 0.02
  // gives 0. Expand then repeats that number over the shape that the next model reads.
  return {
    inputs: { [input]: "float" },
    outputs: { [output]: "float" },
    constants: { threshold: { dims: [], floats: [threshold] }, shape: { dims: [shape.length], ints: shape } },
    nodes: [
      ["peak", "ReduceMax", [input], { keepdims: 0 }],
      ["isLoud", "Greater", ["peak", "threshold"]],
      ["heard", "Cast", ["isLoud"], CAST_TO_FLOAT],
      [output, "Expand", ["heard", "shape"]],
    ],
  };
}

/** Scores the next token by two tables: what follows a token in silence, and what outweighs that in sound. */
function speaker(
  names: { tokens: string; heard: string; scores: string },
  vocabulary: string[],
  inSilence: NextToken,
  inSound: NextToken,
  extraScores = 0,
): Pick<Graph, "constants" | "nodes"> {
  // Extra scores widen the rows but add none: they are part of the output, yet no input token
  // stands for them.
  const columns = [...vocabulary, ...Array<string>(extraScores).fill("")];
  // Row and column numbers are token ids, so Gather can pick the row of scores for each input
  // token directly.
  const table = (next: NextToken, score: number) => ({
    dims: [vocabulary.length, columns.length],
    floats: vocabulary.flatMap((token) => columns.map((column) => (next[token] === column ? score : 0))),
  });
  // Sound multiplies the second table by 1 and silence by 0. Where a token has an entry in both,
  // the successor in sound wins with 20 against 10; in silence only the 10 is left. A token
  // without an entry for sound has the same successor either way.
  return {
    constants: { silenceTable: table(inSilence, 10), soundTable: table(inSound, 20) },
    nodes: [
      ["silenceScores", "Gather", ["silenceTable", names.tokens]],
      ["soundScores", "Gather", ["soundTable", names.tokens]],
      ["heardScores", "Mul", ["soundScores", names.heard]],
      [names.scores, "Add", ["silenceScores", "heardScores"]],
    ],
  };
}

/**
 * Adds an input that comes out unchanged under another name, for values that a real model takes
 * and returns but that don't matter here. The given graph isn't modified.
 */
function passingOn(graph: Graph, input: string, output: string, type: Graph["inputs"][string]): Graph {
  const copy: Node = [output, "Identity", [input]];
  return {
    ...graph,
    inputs: { ...graph.inputs, [input]: type },
    outputs: { ...graph.outputs, [output]: type },
    nodes: [...graph.nodes, copy],
  };
}

/**
 * Ends a transcript, and also stands for unknown text in the tokenizer.
 */
const END = "<|endoftext|>";

/**
 * What differs between the model families that share pipelineRepository.
 */
interface PipelineFamily {
  encoder: Graph;
  /** The first starts a transcript. */
  specialTokens: string[];
  /** What is said to sound after the prompt's last token. */
  firstWords: NextToken;
  config: object;
  /**
   * Gets the lookup of ids as an argument, because the vocabulary is put together only in
   * pipelineRepository.
   */
  generation?: (id: (token: string) => number) => object;
  preprocessor: object;
  tokenizer?: object;
}

/**
 * Builds one encoder and one decoder and stores each under the file names of several precisions,
 * so whichever of these a client picks behaves the same.
 */
function pipelineRepository(family: PipelineFamily): Repository {
  // END must come right before the family's tokens, because the start token is computed as the id
  // after it. With four words in front, END is 4 and the start token 5.
  const special = [END, ...family.specialTokens];
  const vocabulary = ["hello", "world", "quiet", "你好", ...special];
  const id = (token: string) => vocabulary.indexOf(token);
  // Every token that can lead to speech leads to "quiet" in silence, so the two tables compete at
  // the same tokens.
  const toQuiet = Object.fromEntries(Object.keys(family.firstWords).map((token) => [token, "quiet"]));
  // After its first word the decoder needs no sound: "hello" leads to "world" and that to END,
  // while "quiet" and "你好" lead to END at once.
  const decoder = onnxModel({
    inputs: { input_ids: "int64", encoder_hidden_states: "float" },
    outputs: { logits: "float" },
    ...speaker(
      { tokens: "input_ids", heard: "encoder_hidden_states", scores: "logits" },
      vocabulary,
      { ...toQuiet, hello: "world", world: END, quiet: END, 你好: END },
      family.firstWords,
    ),
  });
  const encoder = onnxModel(family.encoder);
  const json = JSON.stringify;
  return {
    "README.md": "Not part of a download.",
    "config.json": json({ ...family.config, is_encoder_decoder: true }),
    "generation_config.json": json({
      decoder_start_token_id: id(END) + 1,
      eos_token_id: id(END),
      ...family.generation?.(id),
    }),
    "onnx/decoder_model_merged_fp16.onnx": decoder,
    "onnx/decoder_model_merged_quantized.onnx": decoder,
    "onnx/encoder_model.onnx": encoder,
    "onnx/encoder_model_fp16.onnx": encoder,
    "onnx/encoder_model_quantized.onnx": encoder,
    "preprocessor_config.json": json({ ...family.preprocessor, sampling_rate: 16_000 }),
    "tokenizer.json": json({
      added_tokens: special.map((content) => ({ id: id(content), content, special: true })),
      normalizer: null,
      pre_tokenizer: null,
      post_processor: null,
      decoder: { type: "WordPiece", prefix: "##" },
      model: {
        type: "WordPiece",
        unk_token: END,
        vocab: Object.fromEntries(vocabulary.map((token) => [token, id(token)])),
      },
    }),
    "tokenizer_config.json": json(family.tokenizer ?? {}),
  };
}

/**
 * The start token is also the last of the prompt, so sound gives "<s>", "hello", "world", END, and
 * silence gives "<s>", "quiet", END.
 */
export const moonshineRepository = () =>
  pipelineRepository({
    encoder: listener("input_values", "last_hidden_state", LOUD_SAMPLE),
    specialTokens: ["<s>"],
    firstWords: { "<s>": "hello" },
    config: { model_type: "moonshine" },
    preprocessor: {
      feature_extractor_type: "MoonshineFeatureExtractor",
      processor_class: "MoonshineProcessor",
    },
  });

/**
 * The sizes for the preprocessor depend on each other: 30 seconds at 16,000 samples are 480,000
 * samples, and a hop of 160 makes 3000 frames of them. The encoder of a real Whisper halves these,
 * hence 1500 source positions. A change to one needs the others changed too.
 */
export const whisperRepository = () =>
  pipelineRepository({
    encoder: listener("input_features", "last_hidden_state", LOUD_MEL),
    specialTokens: ["<|startoftranscript|>", "<|en|>", "<|zh|>", "<|notimestamps|>"],
    firstWords: { "<|en|>": "hello", "<|zh|>": "你好" },
    config: { model_type: "whisper", max_source_positions: 1500 },
    // With no token for the task, the language is the last of the prompt.
    generation: (id) => ({
      is_multilingual: true,
      lang_to_id: { "<|en|>": id("<|en|>"), "<|zh|>": id("<|zh|>") },
      task_to_id: {},
    }),
    preprocessor: {
      feature_extractor_type: "WhisperFeatureExtractor",
      processor_class: "WhisperProcessor",
      chunk_length: 30,
      feature_size: 80,
      hop_length: 160,
      n_fft: 400,
      n_samples: 480_000,
      nb_max_frames: 3000,
    },
    tokenizer: { tokenizer_class: "WhisperTokenizer" },
  });

/**
 * Parakeet is a transducer, so it has three models in place of two: a preprocessor, an encoder,
 * and a decoder joined with the scoring.
 */
export function parakeetRepository(): Repository {
  // The position of a token is its id, in the tables as in vocab.txt. The bar marks the start of a
  // word, and "<blk>" is the blank, which emits nothing.
  const vocabulary = ["▁hello", "▁world", "▁quiet", "<blk>"];
  // The preprocessor already decides between sound and silence. Its features are all 1 or all 0,
  // so the encoder's threshold of 0.5 only has to tell these apart.
  const preprocessor = listener("waveforms", "features", LOUD_SAMPLE, [1, 128, 1]);
  const encoder = onnxModel(
    passingOn(listener("audio_signal", "outputs", 0.5), "length", "encoded_lengths", "int64"),
  );
  // The blank is also the token before the first word. In sound it leads to "▁hello" with 20
  // against 10 for "▁quiet", then "▁world" follows, then the blank. A transducer keeps its last
  // real token when a blank comes, so after "▁world" it goes on giving blanks and doesn't start
  // again. Each row has five scores: four tokens and one duration.
  const joint: Graph = {
    inputs: { encoder_outputs: "float", targets: "int32", target_length: "int32" },
    outputs: { outputs: "float" },
    ...speaker(
      { tokens: "targets", heard: "encoder_outputs", scores: "outputs" },
      vocabulary,
      { "<blk>": "▁quiet", "▁hello": "▁world", "▁world": "<blk>", "▁quiet": "<blk>" },
      { "<blk>": "▁hello" },
      // The score of the only duration: stay on this frame.
      1,
    ),
  };
  // Both decoder states come back as they went in; what follows depends on the last token and the
  // sound alone.
  const decoder = onnxModel(
    [1, 2].reduce((graph, n) => passingOn(graph, `input_states_${n}`, `output_states_${n}`, "float"), joint),
  );
  return {
    "config.json": "{}",
    "decoder_joint-model.fp16.onnx": decoder,
    "decoder_joint-model.int8.onnx": decoder,
    "encoder-model.fp16.onnx": encoder,
    "encoder-model.int8.onnx": encoder,
    "encoder-model.onnx": encoder,
    "nemo128.onnx": onnxModel(passingOn(preprocessor, "waveforms_lens", "features_lens", "int64")),
    "vocab.txt": vocabulary.map((token, id) => `${token} ${id}\n`).join(""),
  };
}
