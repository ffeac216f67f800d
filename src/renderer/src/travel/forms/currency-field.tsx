import { type CaptionProps, Field } from "@renderer/kit/field";
import { useTranslation } from "react-i18next";

const CODE_LENGTH = 3;

interface CurrencyFieldProps extends CaptionProps {
  value: string;
  /** In capitals. */
  onChange(currency: string): void;
}

/** The code of a currency. It is checked here, since no amount can be reckoned in one that is mistyped. */
export function CurrencyField({ value, onChange, ...caption }: CurrencyFieldProps) {
  const { t } = useTranslation();
  return (
    <Field
      label={t("travelOps.currency")}
      {...caption}
      required
      pattern={`[A-Za-z]{${CODE_LENGTH}}`}
      title={t("travelOps.currencyForm")}
      maxLength={CODE_LENGTH}
      value={value}
      onChange={({ target }) => onChange(target.value.toUpperCase())}
    />
  );
}
