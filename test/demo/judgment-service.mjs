// Plays the service that suggests what a document is and where it belongs: to what it shares most words with.
import { once } from "node:events";
import { createServer } from "node:http";

const wordsOf = (text) => text.toLowerCase().match(/\p{L}{4,}/gu) ?? [];

function answer({ options }, document) {
  const scores = Object.entries(options).map(([key, label]) => ({
    key,
    score: wordsOf(label).filter((word) => document.has(word)).length,
  }));
  const best = scores.reduce((former, next) => (next.score > former.score ? next : former));
  const confidence = best.score > 0 ? 0.9 : 0;
  return { choice: best.key, confidence, probabilities: { [best.key]: confidence } };
}

/** Answers the environment that leads an application to it. It doesn't keep this process running. */
export async function startJudgmentService() {
  const server = createServer(async (request, response) => {
    const { model, state, questions } = JSON.parse(Buffer.concat(await request.toArray()).toString());
    const document = new Set(wordsOf(`${state.filename} ${state.untrustedDocument}`));
    const answers = Object.fromEntries(
      Object.entries(questions).map(([name, question]) => [
        name,
        question.type === "choice" ? answer(question, document) : { noul: 0 },
      ]),
    );
    response.end(JSON.stringify({ model, usage: { input_tokens: 0 }, answers }));
  });
  await once(server.listen(0, "127.0.0.1").unref(), "listening");
  return {
    TYPESAFE_API_KEY: "demo",
    ORU_DESKTOP_TYPESAFE_URL: `http://127.0.0.1:${server.address().port}`,
  };
}
