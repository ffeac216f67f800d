/**
 * Sends what a user asks for, by its name, so that it is done once. After a lost answer nobody knows whether it was, and
 * who asks for the same again then sends the very same request. `send` rejects or answers null unless it was done, or
 * `isAnswered` tells.
 */
export function createUnanswered<Request>() {
  const requests = new Map<string, Request>();

  return async function ask<Reply>(
    name: readonly unknown[],
    make: () => Request,
    send: (request: Request) => Promise<Reply>,
    isAnswered: (reply: Reply) => boolean = (reply) => reply !== null,
  ): Promise<Reply> {
    const key = JSON.stringify(name);
    const request = requests.get(key) ?? make();
    requests.set(key, request);
    const reply = await send(request);
    if (isAnswered(reply)) requests.delete(key);
    return reply;
  };
}
