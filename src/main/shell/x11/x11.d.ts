/** The package brings no types; `connection.ts` describes the requests that we use. */
declare module "x11" {
  import type { EventEmitter } from "node:events";

  export interface Display {
    client: EventEmitter;
    screen: { root: number }[];
    min_keycode: number;
    max_keycode: number;
  }

  const x11: { createClient(callback: (error: Error | undefined, display: Display) => void): EventEmitter };
  export default x11;
}
