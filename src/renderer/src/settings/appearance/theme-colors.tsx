/*
 * Edits the colours of a theme draft: a row for each seed, then two folding lists of pins for
 * interface tokens and syntax colours. The rows don't hold colours themselves. A change travels up
 * as a function from theme to theme, built with withSeed or withPin, and the new values return as
 * props. Because such functions don't capture the current theme, the callbacks can stay the same
 * and the memoized rows can skip drawing.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { cssVarForToken, TOKEN_FOR_SEED } from "@renderer/themes/derived-tokens";
import { cssVarForSyntax, type ThemeVars } from "@renderer/themes/theme-vars";
import type { ThemeFile } from "@shared/themes/theme-file";
import { SEED_NAMES, type SeedName, SYNTAX_KEYS, TOKEN_NAMES } from "@shared/themes/tokens";
import { RotateCcw } from "lucide-react";
import { memo, useCallback, useId } from "react";
import { useTranslation } from "react-i18next";
import styles from "./theme-colors.module.css";
import { withPin, withSeed } from "./theme-draft";

/**
 * `in` looks at the keys of TOKEN_FOR_SEED, so a token whose name is one of those keys gets no row
 * in the advanced list.
 */
const ADVANCED_TOKENS = TOKEN_NAMES.filter((token) => !(token in TOKEN_FOR_SEED));
/**
 * Nine characters: the hash and eight digits, which leaves room for an alpha pair.
 */
const MAX_SEED_LENGTH = "#rrggbbaa".length;
const FALLBACK_SWATCH = "#000000";

/** The platform's picker knows only six digits. */
function normalizeHexColor(value = ""): string {
  const color = value.trim();
  // Doubles each digit and leaves the hash alone, since \w doesn't match it: "#1af" becomes
  // "#11aaff".
  if (/^#[\da-f]{3}$/i.test(color)) return color.replace(/\w/g, "$&$&");
  // Anything else, such as an eight-digit colour, a named one or a half-typed "#11a4", shows as
  // the fallback. This affects the swatch alone; the theme keeps its value.
  return /^#[\da-f]{6}$/i.test(color) ? color : FALLBACK_SWATCH;
}

/**
 * Turns a token name into a readable label: "some-token" becomes "Some Token".
 */
const tokenLabel = (name: string) =>
  name.replaceAll("-", " ").replace(/\b\w/g, (first) => first.toUpperCase());

/**
 * Worked out once when the module loads, as the names are fixed. The keys match the parts of the
 * theme file that withPin changes, and `variable` is the key for looking up the effective value.
 */
const PIN_LISTS = {
  overrides: ADVANCED_TOKENS.map((name) => ({ name, variable: cssVarForToken(name) })),
  syntax: SYNTAX_KEYS.map((name) => ({ name, variable: cssVarForSyntax(name) })),
};

/** Must stay the same function: only the rows that changed are drawn again. */
type OnChange = (change: (theme: ThemeFile) => ThemeFile) => void;

interface ThemeColorsProps {
  theme: ThemeFile;
  /** What the window's variables come to. */
  effective: ThemeVars;
  /**
   * Receives a function to apply to the draft, not a finished theme.
   */
  onChange: OnChange;
}

/** The seeds, and below them every colour that can be pinned instead of derived. */
export function ThemeColors({ theme, effective, onChange }: ThemeColorsProps) {
  const { t } = useTranslation();
  return (
    <>
      <div className={styles.seeds}>
        {SEED_NAMES.map((seed) => (
          <SeedRow key={seed} seed={seed} value={theme.seeds[seed]} onChange={onChange} />
        ))}
      </div>
      <div>
        <Disclosure variant="plain" title={t("themes.editor.advancedSummary")}>
          <PinList map="overrides" pins={theme.overrides} effective={effective} onChange={onChange} />
        </Disclosure>
        <Disclosure variant="plain" title={t("themes.editor.syntaxColorsSummary")}>
          <PinList map="syntax" pins={theme.syntax} effective={effective} onChange={onChange} />
        </Disclosure>
      </div>
    </>
  );
}

/**
 * `map` selects both the list of rows and the part of the theme that a pin goes into. `pins` may
 * be undefined if the theme has none of that sort.
 */
interface PinListProps extends Omit<ThemeColorsProps, "theme"> {
  map: keyof typeof PIN_LISTS;
  pins: Partial<Record<string, string>> | undefined;
}

const PinList = memo(function PinList({ map, pins, effective, onChange }: PinListProps) {
  // One callback serves all rows of the list, which pass their own name. Wrapping it in
  // useCallback matters: a new function on each render would defeat the memo of every TokenPinRow.
  const pin = useCallback(
    (name: string, value?: string) => onChange((draft) => withPin(draft, map, name, value)),
    [map, onChange],
  );
  // Rows get plain strings instead of the two maps. A new `effective` object therefore redraws
  // just those rows whose own value differs.
  return (
    <div className={styles.pins}>
      {PIN_LISTS[map].map(({ name, variable }) => (
        <TokenPinRow
          key={name}
          name={name}
          effectiveValue={effective[variable]}
          overrideValue={pins?.[name]}
          onPin={pin}
        />
      ))}
    </div>
  );
});

interface ColorProps {
  label: string;
  value: string | undefined;
  onChange(value: string): void;
}

/**
 * The native colour input accepts just "#rrggbb", hence the normalizing. Picking a colour reports
 * a six-digit value, which replaces whatever form was there before, alpha included.
 */
function Swatch({ label, value, onChange }: ColorProps) {
  return (
    <input
      type="color"
      className={styles.swatch}
      aria-label={label}
      value={normalizeHexColor(value)}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

interface SeedRowProps {
  seed: SeedName;
  value: string;
  onChange: OnChange;
}

const SeedRow = memo(function SeedRow({ seed, value, onChange }: SeedRowProps) {
  const { t } = useTranslation();
  const label = t(`themes.editor.seedLabels.${seed}`);
  // Works on the draft it is handed, not on the value drawn last, so changes in quick succession
  // build on each other.
  const change = (color: string) => onChange((draft) => withSeed(draft, seed, color));
  // The swatch and the text field edit the same seed. The field passes on unfinished text as well,
  // so the draft can hold "#1a" for a moment while the swatch shows the fallback.
  return (
    <div className={styles.color}>
      <span className="cut">{label}</span>
      <Swatch label={label} value={value} onChange={change} />
      <Field
        code
        aria-label={label}
        maxLength={MAX_SEED_LENGTH}
        value={value}
        onChange={(event) => change(event.target.value.trim())}
      />
    </div>
  );
});

interface TokenPinRowProps {
  name: string;
  effectiveValue: string | undefined;
  /**
   * Undefined means that the colour is derived and not pinned; the reset button is then disabled.
   */
  overrideValue: string | undefined;
  /** Without a value: back to the derived one. */
  onPin(name: string, value?: string): void;
}

const TokenPinRow = memo(function TokenPinRow({
  name,
  effectiveValue,
  overrideValue,
  onPin,
}: TokenPinRowProps) {
  const { t } = useTranslation();
  const label = tokenLabel(name);
  // The reset buttons share one label, so each points to the name of its token through this id.
  const labelId = useId();
  // The text shows the value in effect, while the swatch prefers the pin and falls back to that
  // value. Picking a colour on a derived token thereby pins it, starting from what is on the
  // screen.
  return (
    <div className={styles.color}>
      <span id={labelId} className="cut">
        {label}
      </span>
      <span className="code small quiet cut max-w-22">{effectiveValue}</span>
      <Swatch
        label={label}
        value={overrideValue ?? effectiveValue}
        onChange={(value) => onPin(name, value)}
      />
      <IconButton
        icon={RotateCcw}
        size="short"
        label={t("themes.editor.resetToDerivedTitle")}
        aria-describedby={labelId}
        disabled={overrideValue === undefined}
        onClick={() => onPin(name)}
      />
    </div>
  );
});
