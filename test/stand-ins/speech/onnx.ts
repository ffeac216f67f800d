// Just enough of the ONNX file format (protocol buffers, IR 8, operator set 17) to write a small graph.

const ELEMENT_TYPES = { float: 1, int32: 6, int64: 7 };
const INT_ATTRIBUTE = 2;

type Values = Record<string, keyof typeof ELEMENT_TYPES>;
type Constant = { dims: number[]; floats: number[] } | { dims: number[]; ints: number[] };
export type Node = [output: string, operator: string, inputs: string[], attributes?: Record<string, number>];

export interface Graph {
  inputs: Values;
  outputs: Values;
  constants: Record<string, Constant>;
  nodes: Node[];
}

export const CAST_TO_FLOAT = { to: ELEMENT_TYPES.float };

const varint = (value: number): number[] =>
  value < 128 ? [value] : [(value & 127) | 128, ...varint(value >>> 7)];

const int = (field: number, value: number) => Buffer.from([...varint(field << 3), ...varint(value)]);

function bytes(field: number, ...parts: (Buffer | string)[]): Buffer {
  const content = Buffer.concat(parts.map((part) => Buffer.from(part)));
  return Buffer.concat([Buffer.from([...varint((field << 3) | 2), ...varint(content.length)]), content]);
}

function node([output, operator, inputs, attributes = {}]: Node): Buffer {
  return bytes(
    1,
    ...inputs.map((input) => bytes(1, input)),
    bytes(2, output),
    bytes(4, operator),
    ...Object.entries(attributes).map(([name, value]) =>
      bytes(5, bytes(1, name), int(3, value), int(20, INT_ATTRIBUTE)),
    ),
  );
}

function constant([name, value]: [string, Constant]): Buffer {
  const [type, data] =
    "floats" in value
      ? [ELEMENT_TYPES.float, Float32Array.from(value.floats)]
      : [ELEMENT_TYPES.int64, BigInt64Array.from(value.ints, BigInt)];
  const dims = value.dims.map((dim) => int(1, dim));
  return bytes(5, ...dims, int(2, type), bytes(8, name), bytes(9, Buffer.from(data.buffer)));
}

const values = (field: number, named: Values) =>
  Object.entries(named).map(([name, type]) =>
    bytes(field, bytes(1, name), bytes(2, bytes(1, int(1, ELEMENT_TYPES[type])))),
  );

export function onnxModel({ inputs, outputs, constants, nodes }: Graph): Buffer {
  const graph = [
    ...nodes.map(node),
    bytes(2, "graph"),
    ...Object.entries(constants).map(constant),
    ...values(11, inputs),
    ...values(12, outputs),
  ];
  return Buffer.concat([int(1, 8), bytes(7, ...graph), bytes(8, int(2, 17))]);
}
