import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { StoredText } from "@renderer/kit/stored-text";
import { Toolbar } from "@renderer/kit/toolbar";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { EditInput, OperationReadInput } from "@shared/records/zol-operations";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { NO_VALUE, own, valueText } from "../display-value";
import { useFreshZolRead, useZolModel } from "../use-zol-read";
import { formErrorText } from "../zol-error-message";
import { canEnterAgain } from "./enter-again";
import { enteredText, sentPlaces } from "./entered-text";
import { requestName } from "./request-name";
import type { SetAside } from "./set-aside";

interface RefusedRequestProps {
  workspaceId: string;
  request: SetAside;
  busy: boolean;
  onEnterAgain(): void;
  putAway: ReactNode;
}

/** A request that was refused for good, with what was typed: to be entered again, or taken over in the form. */
export function RefusedRequest({ workspaceId, request, busy, onEnterAgain, putAway }: RefusedRequestProps) {
  const { t, i18n } = useTranslation();
  const isAddition = canEnterAgain(request);
  return (
    <div className="grid gap-2">
      <Notice
        variant="bad"
        action={
          <Toolbar>
            {isAddition && (
              <Button size="short" busy={busy} onClick={onEnterAgain}>
                {t("workspaceOps.enterAgain")}
              </Button>
            )}
            {putAway}
          </Toolbar>
        }
      >
        <strong className="strong">
          {t("workspaceOps.notSaved", { name: requestName(request, t, i18n.language) })}
        </strong>{" "}
        {t(formErrorText(request.error ?? ""))}
      </Notice>
      {request.kind === "edit" && <PresentValues workspaceId={workspaceId} input={request.input} />}
      {!isAddition && <EnteredText workspaceId={workspaceId} request={request} />}
    </div>
  );
}

/** What stands by now in the fields that an edit would replace: others may have written there since. */
function PresentValues({ workspaceId, input }: { workspaceId: string; input: EditInput }) {
  const { t } = useTranslation();
  const { reference, requestId, values } = input;
  const { value: model } = useZolModel(workspaceId);
  const { value } = useFreshZolRead(workspaceId, `present:${requestId}`, () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  if (!model || !value) return null;
  const fields = model.entities.find(({ key }) => key === reference.entity)?.fields ?? {};
  const lines = Object.keys(values).map((key) => {
    const field = own(fields, key);
    return `${field?.label ?? key}: ${valueText(value.record, key, field) || NO_VALUE}`;
  });
  return <Quote hint={t("workspaceOps.replaces")} text={lines.join("\n")} />;
}

function Quote({ hint, text }: { hint: string; text: string }) {
  return (
    text && (
      <div className="grid gap-1">
        <p className="small quiet">{hint}</p>
        <StoredText>{text}</StoredText>
      </div>
    )
  );
}

function EnteredText({ workspaceId, request }: { workspaceId: string; request: PendingOperation }) {
  const { t, i18n } = useTranslation();
  const { kind, reference, requestId } = request.input as OperationReadInput & { requestId: string };
  const { value } = useFreshZolRead(workspaceId, `entered:${requestId}`, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind, reference } as OperationReadInput),
  );
  const { value: places } = useFreshZolRead(workspaceId, `entered-places:${requestId}`, async () => {
    if (!reference) return { ok: true, value: [] };
    const replies = await Promise.all(
      sentPlaces(request).map((recordId) =>
        oruDesktop.zol.record(workspaceId, { ...reference, entity: "place", recordId }),
      ),
    );
    const found = replies.flatMap((reply) => (reply.ok ? [reply.value.record] : []));
    return {
      ok: true,
      value: found.map(({ reference, title }) => ({ id: reference.recordId, name: title })),
    };
  });
  const text = enteredText(request, value, t, i18n.language, places ?? []);
  return <Quote hint={t("workspaceOps.takeOver")} text={text} />;
}
