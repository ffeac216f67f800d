import { once } from "node:events";
import { type AddressInfo, connect, createServer, type Socket, type TcpNetConnectOpts } from "node:net";
import { isOwnPeer } from "@main/util/local-peer";
import { expect, it, onTestFinished } from "vitest";

it.runIf(process.platform === "linux")("takes nobody for our own user by a borrowed port", async () => {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => void server.close());
  const { port } = server.address() as AddressInfo;
  async function connectFrom(own: Partial<TcpNetConnectOpts>) {
    const accepted = once(server, "connection");
    const client = connect({ port, host: "127.0.0.1", ...own });
    onTestFinished(() => void client.destroy());
    const [peer] = (await accepted) as [Socket];
    return { client, peer };
  }

  const own = await connectFrom({});
  const borrowed = await connectFrom({ localAddress: "127.0.0.2", localPort: own.client.localPort });
  expect([await isOwnPeer(own.peer), await isOwnPeer(borrowed.peer)]).toEqual([true, false]);
  own.client.destroy();
  await once(own.client, "close");
  expect(await isOwnPeer(own.peer)).toBe(false);
});
