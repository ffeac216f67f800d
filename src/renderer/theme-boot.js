// Runs within the page's head, so that the first frame has last time's colours. src/themes/boot-theme.ts writes the record.
(() => {
  const root = document.documentElement;
  const appearance = matchMedia("(prefers-color-scheme: dark)").matches ? "dark" : "light";

  function storedPaint() {
    try {
      const { app, text, kind } = JSON.parse(localStorage.getItem("oru-desktop.boot-theme"))[appearance];
      const sound =
        typeof app === "string" && typeof text === "string" && (kind === "light" || kind === "dark");
      return sound ? { app, text, kind } : null;
    } catch {
      return null;
    }
  }

  const paint = storedPaint();
  root.style.setProperty("--color-app", paint?.app ?? "transparent");
  root.style.colorScheme = paint?.kind ?? appearance;
  if (!paint) return;
  root.style.setProperty("--color-primary", paint.text);
  root.classList.toggle("light", paint.kind === "light");
})();
