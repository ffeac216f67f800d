import { assertTrustedSender, isTrustedSender } from "@main/ipc/validation";
import type { Caller, ShellIpc } from "@main/shell/ipc-types";
import { describeDiskError } from "@main/util/fs-errors";
import { type ChannelName, type ChannelTable, IPC_CHANNELS } from "@shared/bridge/ipc-contracts";
import type { HandlerArgs } from "@shared/ipc/declare";
import type { z } from "zod";

type Args<Name extends ChannelName<"request" | "message">> = HandlerArgs<ChannelTable[Name]["args"]>;
type Reply<Name extends ChannelName<"request">> = ChannelTable[Name] extends { reply?: [infer Value] }
  ? Value
  : never;
type Payload<Name extends ChannelName<"event">> = ChannelTable[Name] extends { payload?: [infer Value] }
  ? Value
  : never;

/** The caller comes last, since few handlers need it. */
type Listener<Name extends ChannelName<"request" | "message">, Result> = (
  ...args: [...Args<Name>, caller: Caller]
) => Result;

type Broadcast = <Name extends ChannelName<"event">>(name: Name, payload: Payload<Name>) => void;

/** The typed face of the shell's transport: a handler runs only after the sender and every argument passed. */
export interface HostChannels {
  handle<Name extends ChannelName<"request">>(
    name: Name,
    handler: Listener<Name, Reply<Name> | Promise<Reply<Name>>>,
    /** What a frame within our own page hears, where that is said in other words. */
    embeddedRefusal?: string,
  ): void;
  on<Name extends ChannelName<"message">>(name: Name, listener: Listener<Name, void>): void;
  broadcast: Broadcast;
  /** A handler of one of these channels is at work. */
  areUnderWay(names: readonly ChannelName<"request">[]): boolean;
  /** The request channels that have no handler so far. */
  unhandled(): ChannelName<"request">[];
}

function checkArguments(schemas: readonly z.ZodType[], args: unknown[]): unknown[] {
  return schemas.map((schema, index) => {
    const result = schema.safeParse(args[index]);
    if (!result.success) throw new Error(result.error.issues[0]?.message);
    return result.data;
  });
}

export function createHostChannels(ipc: ShellIpc): HostChannels {
  const unhandled = new Set(
    Object.values(IPC_CHANNELS).flatMap((channel) => (channel.kind === "request" ? [channel.name] : [])),
  );
  const underWay = new Set<{ name: ChannelName<"request"> }>();
  return {
    handle(name, handler, embeddedRefusal) {
      if (!unhandled.delete(name)) throw new Error(`${name} already has a handler`);
      ipc.handle(name, async (caller, args) => {
        assertTrustedSender(caller, embeddedRefusal);
        const checked = checkArguments(IPC_CHANNELS[name].args, args);
        const call = { name };
        underWay.add(call);
        try {
          return await Reflect.apply(handler, undefined, [...checked, caller]);
        } catch (error) {
          throw describeDiskError(error);
        } finally {
          underWay.delete(call);
        }
      });
    },
    on(name, listener) {
      ipc.on(name, (caller, args) => {
        if (!isTrustedSender(caller)) return;
        Reflect.apply(listener, undefined, [...checkArguments(IPC_CHANNELS[name].args, args), caller]);
      });
    },
    broadcast: (name, payload) => ipc.broadcast(name, payload),
    areUnderWay: (names) => [...underWay].some(({ name }) => names.includes(name)),
    unhandled: () => [...unhandled],
  };
}
