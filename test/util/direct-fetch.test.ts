import { fetchDirect } from "@main/util/direct-fetch";
import { expect, it, onTestFinished, vi } from "vitest";

it("a slow line takes its time in both directions, and a dead one is given up", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const photo = new Uint8Array(200_000).fill(7);
  const uploaded: Uint8Array[] = [];
  let answered = 0;
  const answer = new ReadableStream<Uint8Array>({
    pull(stream) {
      // After the last, nothing comes any more.
      vi.advanceTimersByTime(answered === 3 ? 30_000 : 14_000);
      if (answered < 3) stream.enqueue(Uint8Array.of(++answered));
    },
  });
  const transport = async (_address: unknown, { headers, body, signal }: RequestInit = {}) => {
    expect(new Headers(headers).get("content-length")).toBe("200000");
    for await (const piece of body as unknown as AsyncIterable<Uint8Array>) {
      uploaded.push(piece);
      vi.advanceTimersByTime(14_000);
      signal?.throwIfAborted();
    }
    return new Response(answer);
  };

  const { body } = await fetchDirect("https://service.example", { method: "POST", body: photo }, transport);
  expect(Buffer.concat(uploaded).equals(photo)).toBe(true);
  const received: number[] = [];
  const reading = (async () => {
    for await (const [piece] of body as unknown as AsyncIterable<Uint8Array>) received.push(piece!);
  })();
  await expect(reading).rejects.toThrow("stalled");
  expect(received).toEqual([1, 2, 3]);
});
