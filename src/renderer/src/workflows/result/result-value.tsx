/*
 * Draws a parsed JSON value as boxes, labelled fields and badges. `ResultValue` picks the form: a
 * scalar, the fields of an object, a list of objects, or a mixed list. Fields and mixed lists hand
 * their nested values back to `ResultValue` with a depth one higher, and that count is what ends
 * the recursion. No component here keeps state, so the depth has to be passed on at every step.
 */
import { Badge } from "@renderer/kit/badge";
import { Disclosure } from "@renderer/kit/disclosure";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { isObject } from "@shared/util/guards";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import {
  isLongResultText,
  resultItemFields,
  resultItemTitle,
  resultLabel,
  resultShape,
} from "./result-rules";

/**
 * Depths 0 to 5 are drawn; at 6 a remark takes the place of the value.
 */
const MAX_DEPTH = 6;
const MAX_DRAWN_ITEMS = 40;

interface ValueProps {
  value: unknown;
  depth: number;
}

/**
 * `typeof null` is "object", hence the second test. Arrays pass as well, so callers that treat
 * them differently must ask for them separately.
 */
const isNested = (value: unknown): value is object => typeof value === "object" && value !== null;

const Remark = ({ text }: { text: string }) => <p className="small quiet w-full py-1">{text}</p>;

/**
 * The depth is tested first, but it does not hide plain values inside a drawn object or list:
 * those go straight to `ResultScalar` and never come back here.
 */
export function ResultValue({ value, depth }: ValueProps) {
  const { t } = useTranslation();
  if (depth >= MAX_DEPTH) return <Remark text={t("workflows.result.nestedHidden")} />;
  if (!isNested(value)) return <ResultScalar value={value} />;
  if (!Array.isArray(value)) {
    return (
      <ResultFields fields={Object.entries(value)} depth={depth} none={t("workflows.result.noDetails")} />
    );
  }
  if (value.length === 0) return <Remark text={t("workflows.result.noItems")} />;

  // Of 45 items 40 are drawn, and the remark counts the other 5. The choice of list below looks at
  // the whole array, so a single plain value at the end makes it a mixed one.
  const drawn = value.slice(0, MAX_DRAWN_ITEMS);
  const more = value.length - drawn.length;
  return (
    <>
      {value.every(isObject) ? (
        <ResultObjectList items={drawn} depth={depth} />
      ) : (
        <MixedList items={drawn} depth={depth} />
      )}
      {more > 0 && <Remark text={t("workflows.result.moreItems", { count: more })} />}
    </>
  );
}

/**
 * The items keep the depth of their list; only a nested field inside an item goes one deeper. At
 * depth 0 the first item starts open, so that some content is in view.
 */
function ResultObjectList({ items, depth }: { items: Record<string, unknown>[]; depth: number }) {
  const { t } = useTranslation();
  return items.map((item, index) => {
    // Without the keys that can serve as a title, so the count in the note matches the fields
    // inside the box.
    const fields = resultItemFields(item);
    const count = fields.length;
    return (
      <Box
        key={index}
        position={String(index + 1).padStart(2, "0")}
        title={resultItemTitle(item, index)}
        note={count > 0 ? t("workflows.result.detailCount", { count }) : t("workflows.result.noDetails")}
        open={depth === 0 && index === 0}
      >
        <ResultFields fields={fields} depth={depth} none={t("workflows.result.noAdditionalDetails")} />
      </Box>
    );
  });
}

/**
 * Plain values flow side by side as badges, while each nested one gets a box across the full
 * width. The box title counts from 1 and includes the plain items before it.
 */
function MixedList({ items, depth }: { items: unknown[]; depth: number }) {
  const { t } = useTranslation();
  return (
    <div className="flex flex-wrap items-center gap-1">
      {items.map((item, index) =>
        isNested(item) ? (
          <Box key={index} title={t("workflows.result.itemTitle", { index: index + 1 })}>
            <ResultValue value={item} depth={depth + 1} />
          </Box>
        ) : (
          <ResultScalar key={index} value={item} />
        ),
      )}
    </div>
  );
}

/**
 * `none` comes from the caller, because an empty object and an item with nothing beyond its title
 * need different words.
 */
function ResultFields({ fields, depth, none }: { fields: [string, unknown][]; depth: number; none: string }) {
  if (fields.length === 0) return <Remark text={none} />;
  return fields.map(([key, value]) => (
    <ResultField key={key} label={resultLabel(key)} value={value} depth={depth} />
  ));
}

function ResultField({ label, value, depth }: ValueProps & { label: string }) {
  // The shape in the note tells what is inside, such as the number of items, before the box is
  // opened.
  if (isNested(value)) {
    return (
      <Box title={label} note={resultShape(value)}>
        <ResultValue value={value} depth={depth + 1} />
      </Box>
    );
  }
  // A long text goes below its label at full width; a short one shares the line with it.
  const long = isLongResultText(value);
  return (
    <div className={long ? "py-1" : "flex items-baseline justify-between gap-4 py-1"}>
      {long ? (
        <h5 className="quiet mb-1">{label}</h5>
      ) : (
        <span className="quiet cut max-w-1/2 shrink-0">{label}</span>
      )}
      <ResultScalar value={value} />
    </div>
  );
}

/**
 * Long text is tested first and leaves the short values for the badges. Zero still shows as "0",
 * since `String` runs before the fallback; only an empty string gets the text for an empty value.
 */
function ResultScalar({ value }: { value: unknown }) {
  const { t } = useTranslation();
  if (isLongResultText(value)) {
    return (
      <div className="w-full">
        <MarkdownRenderer content={value} />
      </div>
    );
  }
  if (value === null) return <i className="quiet">{t("workflows.result.none")}</i>;
  if (value === true) return <Badge variant="good">{t("workflows.result.yes")}</Badge>;
  if (value === false) return <Badge>{t("workflows.result.no")}</Badge>;
  return (
    <Badge className="wrap-anywhere h-auto max-w-full shrink py-0.5 font-normal text-small">
      {String(value) || t("workflows.result.emptyValue")}
    </Badge>
  );
}

interface BoxProps {
  position?: string;
  title: string;
  note?: string;
  /**
   * Only the state at the start: it is passed on as `defaultOpen`.
   */
  open?: boolean;
  children: ReactNode;
}

function Box({ position, title, note, open, children }: BoxProps) {
  const summary = (
    <>
      {position && <span className="quiet figures">{position}</span>}
      <span className="cut">{title}</span>
      {note && <span className="small quiet figures ml-auto">{note}</span>}
    </>
  );
  return (
    <Disclosure variant="plain" className="w-full" title={summary} defaultOpen={open}>
      <div className="mb-1 ml-1.5 border-border border-l pl-3.5">{children}</div>
    </Disclosure>
  );
}
