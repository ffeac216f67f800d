export function NotePicker() {
  return null;
}
