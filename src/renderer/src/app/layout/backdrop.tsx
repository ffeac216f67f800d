import styles from "./window-layout.module.css";

/** Darkens the page behind a panel that lies over it. A click closes that. */
export function Backdrop({ label, onClose }: { label: string; onClose(): void }) {
  return (
    <button
      type="button"
      className={styles.backdrop}
      tabIndex={-1}
      aria-label={label}
      onClick={() => onClose()}
    />
  );
}
