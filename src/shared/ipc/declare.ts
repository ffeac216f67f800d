import type { z } from "zod";

type Schemas = readonly z.ZodType[];

/** The page asks, one host handler answers. `reply` exists only as a type. */
export interface RequestChannel<
  Name extends string = string,
  Args extends Schemas = Schemas,
  Reply = unknown,
> {
  kind: "request";
  name: Name;
  args: Args;
  reply?: [Reply];
}

/** The page tells the host something and expects no answer. */
export interface MessageChannel<Name extends string = string, Args extends Schemas = Schemas> {
  kind: "message";
  name: Name;
  args: Args;
}

/** The host tells the page something. `payload` exists only as a type. */
export interface EventChannel<Name extends string = string, Payload = unknown> {
  kind: "event";
  name: Name;
  payload?: [Payload];
}

export type Channel = RequestChannel | MessageChannel | EventChannel;

export function request<Name extends string, const Args extends Schemas>(name: Name, ...args: Args) {
  return { returns: <Reply>(): RequestChannel<Name, Args, Reply> => ({ kind: "request", name, args }) };
}

export function message<Name extends string, const Args extends Schemas>(
  name: Name,
  ...args: Args
): MessageChannel<Name, Args> {
  return { kind: "message", name, args };
}

export function event<Name extends string>(name: Name) {
  return { carries: <Payload>(): EventChannel<Name, Payload> => ({ kind: "event", name }) };
}

/** The arguments as the page passes them; trailing ones that may be absent can be left out. */
export type CallerArgs<Args extends Schemas> = Args extends readonly [
  ...infer Head extends Schemas,
  infer Last,
]
  ? undefined extends z.input<Last>
    ? [...CallerArgs<Head>, z.input<Last>?]
    : { -readonly [Index in keyof Args]: z.input<Args[Index]> }
  : [];

/** The arguments as a handler receives them, after the check. */
export type HandlerArgs<Args extends Schemas> = { -readonly [Index in keyof Args]: z.output<Args[Index]> };
