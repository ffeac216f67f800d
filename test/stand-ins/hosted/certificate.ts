/*
 * Makes a small certificate authority with the openssl command, signs a loopback certificate with
 * it, and returns what a server and its clients need. Later calls reuse the files in the folder.
 */
import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const NEW_KEY = "-nodes -newkey ec -pkeyopt ec_paramgen_curve:P-256".split(" ");
const LIFETIME = ["-days", "800"];

/** An authority of our own, and a certificate by it for the loopback interface; both are kept in the folder. */
export function loopbackCertificate(folder: string) {
  const file = (name: string) => join(folder, name);
  const openssl = (...args: string[]) => execFileSync("openssl", args, { cwd: folder, stdio: "pipe" });

  // service.pem is written last, so its presence shows that the steps before it were completed.
  if (!existsSync(file("service.pem"))) {
    const authority = [
      "-subj",
      "/CN=Stand-in authority",
      "-keyout",
      "authority.key",
      "-out",
      "authority.pem",
    ];
    openssl("req", "-x509", ...NEW_KEY, ...LIFETIME, ...authority);
    openssl("req", ...NEW_KEY, "-subj", "/CN=localhost", "-keyout", "service.key", "-out", "service.csr");
    // Clients check the host against these alternative names, so both the name and the address are
    // listed.
    writeFileSync(file("names.txt"), "subjectAltName=DNS:localhost,IP:127.0.0.1\n");
    const signing = [
      "-CA",
      "authority.pem",
      "-CAkey",
      "authority.key",
      "-CAcreateserial",
      "-extfile",
      "names.txt",
    ];
    openssl("x509", "-req", "-in", "service.csr", ...signing, ...LIFETIME, "-out", "service.pem");
  }
  // The authority is given as a path, key and certificate as contents.
  return {
    caFile: file("authority.pem"),
    key: readFileSync(file("service.key")),
    cert: readFileSync(file("service.pem")),
  };
}
