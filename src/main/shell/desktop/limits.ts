/** For a system program that only looks something up or passes something on. */
export const QUERY_TIMEOUT_MS = 2_000;
export const BUS_TIMEOUT_MS = 3_000;
/** An opener that hasn't failed by then has become the browser or file manager itself. */
export const OPENER_SETTLE_MS = 1_500;
/** How long `notify-send` stays around to hear a click. */
export const NOTIFICATION_CLICK_WAIT_MS = 10 * 60_000;
/** Not every notification server says when a notification is gone. */
export const MAX_CLICKABLE_NOTIFICATIONS = 100;
export const LOGIN_ITEM_TIMEOUT_MS = 30_000;
