/*
 * Shows a collapsible form for a server address and, while there is a binding, its origin and
 * account id as selectable text. The caller holds the address: each edit goes out through
 * `onChange` and comes back as `origin`. A submit passes no address, so the caller connects to the
 * one that it holds.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import { useTranslation } from "react-i18next";

interface ServerDetailsProps {
  /** Of the workspace that is connected now. */
  binding: HostedBinding | undefined;
  origin: string;
  disabled: boolean;
  onChange(origin: string): void;
  /**
   * The form has `noValidate`, so this can be called with an empty or malformed address.
   */
  onConnect(): void;
}

/** For those who run a service of their own. */
export function ServerDetails({ binding, origin, disabled, onChange, onConnect }: ServerDetailsProps) {
  const { t } = useTranslation();
  return (
    <Disclosure title={t("hosted.advanced")}>
      <form
        className="flex flex-wrap items-end gap-2"
        noValidate
        onSubmit={(event) => {
          event.preventDefault();
          // Holds for any submit event, not just one from the button.
          if (!disabled) onConnect();
        }}
      >
        <Field
          className="min-w-0 flex-1 basis-64"
          short
          type="url"
          label={t("hosted.server")}
          disabled={disabled}
          value={origin}
          onChange={(event) => onChange(event.target.value)}
        />
        <Button type="submit" disabled={disabled}>
          {t("hosted.connectServer")}
        </Button>
      </form>
      {binding && (
        <div className="small quiet mt-3 select-text break-all">
          <p>{binding.origin}</p>
          <p>{t("hosted.accountId", { account: binding.accountId })}</p>
        </div>
      )}
    </Disclosure>
  );
}
