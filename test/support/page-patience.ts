// Waiting for an element is as patient as `expect.poll`. Only tests of the page have a document.
if (typeof document !== "undefined") {
  const { configure } = await import("@testing-library/react");
  configure({ asyncUtilTimeout: 15_000 });
}

export {};
