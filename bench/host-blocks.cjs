// Loaded into a running host: on SIGUSR2 it prints the longest block of its event loop since the last one.
const delay = require("node:perf_hooks").monitorEventLoopDelay({ resolution: 1 });
delay.enable();
process.on("SIGUSR2", () => {
  console.log(`longest block: ${Math.round(delay.max / 1e6)} ms`);
  delay.reset();
});
// Engines and other children are not measured.
delete process.env.NODE_OPTIONS;
