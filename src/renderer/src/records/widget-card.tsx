import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Widget, type WidgetProps } from "@renderer/kit/widgets";
import { ArrowUpRight } from "lucide-react";
import { useTranslation } from "react-i18next";

interface WidgetCardProps extends Omit<WidgetProps, "card" | "title"> {
  title: string;
  /** Leads to where the user works on what the card sums up. */
  onOpen(): void;
}

/** A widget that sums up one side of a record. A `LinkButton` as its last child stands at its foot. */
export function WidgetCard({ title, onOpen, children, ...rest }: WidgetCardProps) {
  const { t } = useTranslation();
  return (
    <Widget card aria-label={title} {...rest}>
      <Head title={title}>
        <IconButton
          icon={ArrowUpRight}
          size="short"
          label={t("tripPage.openSection", { name: title })}
          onClick={onOpen}
        />
      </Head>
      {children}
    </Widget>
  );
}
