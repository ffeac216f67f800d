// Preloaded into the host, in place of a line in /etc/hosts.
const dns = require("node:dns");

const { lookup } = dns;
dns.lookup = (name, ...rest) => lookup(name === process.env.STAND_IN_HOST ? "127.0.0.1" : name, ...rest);
