/*
 * Serves fixed pages over https under a made-up host name, with a certificate created for each
 * start. The returned environment makes a Node process resolve that name to loopback and accept
 * the certificate, so it must be set before that process starts.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { tempDir } from "@test/support/sandbox";
import { onTestFinished } from "vitest";

const HOST = "site.example";

/** A body, or a function that answers by itself. */
export type Pages = Record<string, string | ((response: ServerResponse) => void)>;

/** An https site on loopback that passes the download guard: with `env`, the host knows its name and trusts it. */
export async function startPublicSite(pages: Pages) {
  const dir = tempDir("site");
  const [key, cert] = [join(dir, "key.pem"), join(dir, "cert.pem")];
  // Split at its spaces below, so the paths, which may contain spaces, are kept apart in their own
  // list.
  const request = `req -x509 -nodes -newkey ec -pkeyopt ec_paramgen_curve:P-256 -subj /CN=${HOST}`;
  const files = ["-keyout", key, "-out", cert];
  execFileSync("openssl", [...request.split(" "), "-addext", `subjectAltName=DNS:${HOST}`, ...files], {
    stdio: "pipe",
  });

  const server = createServer(
    { key: readFileSync(key), cert: readFileSync(cert) },
    ({ url = "" }, response) => {
      // The key is the whole request target, query included. An empty page still counts as one and
      // gets 200; only a missing key gets 404.
      const page = pages[url];
      if (typeof page === "function") page(response);
      else response.writeHead(page === undefined ? 404 : 200).end(page);
    },
  );
  await once(server.listen(0, "127.0.0.1"), "listening");
  const stop = () => server.close().closeAllConnections();
  onTestFinished(stop);

  return {
    origin: `https://${HOST}:${(server.address() as AddressInfo).port}`,
    env: {
      STAND_IN_HOST: HOST,
      NODE_EXTRA_CA_CERTS: cert,
      NODE_OPTIONS: `--require "${join(import.meta.dirname, "map-host.cjs")}"`,
    },
    stop,
  };
}
