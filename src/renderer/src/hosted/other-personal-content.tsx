import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { useCall } from "@renderer/util/use-call";
import { useLiveRead } from "@renderer/util/use-live-read";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { isUntouchedHome } from "@shared/content/own-content";
import type { HostedAvailability, HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";
import { isSameAccount } from "@shared/hosted/personal-connection";
import { useTranslation } from "react-i18next";
import { saveUnsavedPages, unsavedPages } from "./save-unsaved-pages";
import { useHostedConnection } from "./use-hosted-connection";

/** With such a connection, the personal space at the service shows in the workspace's company. */
const LEADING: HostedAvailability[] = ["connected", "offline"];

interface PersonalOnDeviceProps {
  /** The personal space at the service, which is in view. */
  binding: HostedBinding;
  connection: HostedConnection | null;
  canWrite: boolean;
}

/** Tells of what the personal space had before a sign-in led to the one at the service, and moves it there. */
function PersonalOnDevice({ binding, connection, canWrite }: PersonalOnDeviceProps) {
  const { t } = useTranslation();
  const { value, refresh } = useLiveRead({
    key: binding.contentAuthorityId,
    read: () => oruDesktop.hosted.personalOnDevice(),
    subscribe: () => () => {},
  });
  const { busy, error, call } = useCall();

  if (!value) return null;
  const written = unsavedPages(PERSONAL_CONTENT_WORKSPACE_ID, value).map(({ page }) => page.id);
  const ids = value.rows
    .filter((row) => !isUntouchedHome(row) || written.includes(row.id))
    .map(({ id }) => id);
  if (ids.length === 0) return null;

  const move = () =>
    call(async () => {
      const { goesOn } = await saveUnsavedPages(PERSONAL_CONTENT_WORKSPACE_ID, value, ids);
      const { contentAuthorityId } = binding;
      const reply = goesOn
        ? await oruDesktop.hosted.movePersonal({ ids, contentAuthorityId })
        : { ok: true as const, value: null };
      await refresh();
      return reply;
    });

  const account = connection?.accountEmail ?? connection?.accountLabel;
  return (
    <>
      <Notice
        className="mx-4 mt-3"
        action={
          canWrite && (
            <LinkButton disabled={busy} onClick={move}>
              {t("hosted.personalMove")}
            </LinkButton>
          )
        }
      >
        {t("hosted.personalOnDevice", { count: ids.length })}{" "}
        {canWrite && account && t("hosted.personalTarget", { account })}
      </Notice>
      {error && (
        <Notice variant="bad" className="mx-4 mt-3">
          {t("hosted.error")}
        </Notice>
      )}
    </>
  );
}

/** Tells of the personal space of the workspace's account, while another account has signed in to "Personal". */
function PersonalOfWorkspace({ binding, connection }: PersonalOnDeviceProps) {
  const { t } = useTranslation();
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  const { connection: own } = useHostedConnection(activeId ?? PERSONAL_CONTENT_WORKSPACE_ID);
  const isApart = own?.personal && LEADING.includes(own.availability) && !isSameAccount(own.binding, binding);
  const [account, shown] = [own, connection].map((each) => each?.accountEmail ?? each?.accountLabel);
  if (!isApart || !account || !shown) return null;
  return (
    <Notice variant="plain" slim className="mx-4 mt-3">
      {t("hosted.personalApart", { account, shown })}
    </Notice>
  );
}

/** Tells, beside a local folder, when the personal space at the service is in view. */
function PersonalAtMorlex() {
  const { t } = useTranslation();
  const { value } = useLiveRead({
    key: "catalog",
    read: () => oruDesktop.hosted.catalog(),
    subscribe: (listener) => oruDesktop.hosted.onChanged(() => listener("content")),
  });
  const workspaces = useAppStore((state) => state.workspaces);
  const lenders = (value ?? [])
    .filter(({ connection }) => connection.personal && LEADING.includes(connection.availability))
    .map(({ workspaceId }) => workspaceId);
  const names = workspaces.filter(({ id }) => lenders.includes(id)).map(({ name }) => name);
  if (names.length === 0) return null;
  return (
    <Notice variant="plain" slim className="mx-4 mt-3">
      {t("hosted.personalAtMorlex", { names: names.join(", ") })}
    </Notice>
  );
}

interface OtherPersonalContentProps extends Omit<PersonalOnDeviceProps, "binding"> {
  /** That of the personal space in view; none for the one on this device. */
  binding: HostedBinding | undefined;
}

/** "Personal" stands for several stores, of which one is in view. This tells of the others. */
export function OtherPersonalContent({ binding, ...rest }: OtherPersonalContentProps) {
  if (!binding) return <PersonalAtMorlex />;
  return (
    <>
      <PersonalOfWorkspace binding={binding} {...rest} />
      <PersonalOnDevice binding={binding} {...rest} />
    </>
  );
}
