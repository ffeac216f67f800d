// What Sefa answers in the demo's travel agency. It really reads the trip there, and really leaves its draft.
import { askedAssistant } from "../stand-ins/engine/assistant-prompt.js";

/**
 * The word "train" leads this question to the first of the turns below.
 */
export const SUGGESTED_QUESTION = "When does the train to Tokyo leave, and could we take a later one?";

const say = (text) => ({ say: text, chunk: 8, everyMs: 16 });
/**
 * Tools are named without their common prefix: "search" becomes workspace_search.
 */
const use = (name, args) => ({ tool: { name: `workspace_${name}`, args, delayMs: 200 } });

/** Each goes on with what the one before has found. */
const findTrip = [
  use("search", { query: "Japan in spring" }),
  use("view", {
    view: {
      kind: "trip",
      reference: "{{result.items.0.reference}}",
    },
  }),
];

/**
 * The placeholders take their values from the result of the step before, so this must directly
 * follow the view of the trip. The revision is part of the request id, so a proposal for another
 * revision gets another id.
 */
const takeLaterTrain = use("trip_plan", {
  action: "propose",
  requestId: "later-train-{{result.revision}}",
  reference: "{{result.reference}}",
  modelDigest: "{{result.modelDigest}}",
  revision: "{{result.revision}}",
  values: {
    itemId: "item-train",
    date: "{{result.data.versions.1.items.1.date}}",
    time: "13:00",
    reason: "The family would like a slow last morning in Kyoto.",
    workStart: null,
    workEnd: null,
  },
});

/**
 * The turn about the train stands before the one without a word of its own. Its closing text reads
 * both times from the drafted change, 10:30 before and 13:00 after, so it can't differ from the
 * draft.
 */
export const assistantTurns = [
  {
    match: askedAssistant("train"),
    flags: "i",
    steps: [
      ...findTrip,
      takeLaterTrain,
      say(
        "The train to Tokyo leaves at {{result.order.changes.0.before.time}}. I drafted a change to the one at {{result.order.changes.0.after.time}}, which leaves you the morning in Kyoto. It waits for your review.",
      ),
    ],
  },
  {
    match: askedAssistant(""),
    steps: [
      say(
        `My answers in this demo are scripted. In the travel agency's workspace, try: “${SUGGESTED_QUESTION}”`,
      ),
    ],
  },
];
