import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { createJudgmentClient } from "@main/judgment/judgment-client";
import { startJudgmentService } from "@test/stand-ins/judgment/judgment-service";
import { expect, it, onTestFinished } from "vitest";

it("a silent service is given up in time, however busy the garbage collector is", async () => {
  setFlagsFromString("--expose-gc");
  const collecting = setInterval(runInNewContext("gc"), 20);
  onTestFinished(() => clearInterval(collecting));
  await startJudgmentService(() => "silence");
  const client = createJudgmentClient(process.env.TYPESAFE_API_KEY!, 300);
  await expect(client.systemOne({}, {}, new AbortController().signal)).rejects.toThrow("aborted");
});
