/*
 * Shows the waiting state of a sign-in that continues in the browser, with a button that opens the
 * page again and a fold-out holding the code and the address to type by hand. It only displays the
 * authorization it is given: nothing here asks whether the user has approved.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { copyText } from "@renderer/util/clipboard";
import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import { useState } from "react";
import { useTranslation } from "react-i18next";

/** While the user approves a sign-in in the browser: the ways there, should it not have opened. */
export function BrowserSignIn({ authorization }: { authorization: DeviceAuthorization }) {
  const { t } = useTranslation();
  const { userCode, verificationUri, browserUrl } = authorization;
  // Also the `key` of the disclosure, because `defaultOpen` counts only on mounting. With a
  // `browserUrl` it mounts closed under "false"; a failed opening changes the key to "true", and
  // the new one mounts open.
  const [noBrowser, setNoBrowser] = useState(false);

  async function openBrowser() {
    // Without this reset, a second failure would change neither state nor key, and a disclosure
    // that the user had closed meanwhile would stay closed.
    setNoBrowser(false);
    await oruDesktop.system.openExternal(verificationUri).catch(() => setNoBrowser(true));
  }

  return (
    <div>
      <Toolbar>
        <Waiting>{t("onboarding.waiting")}</Waiting>
        <Button className="end" onClick={openBrowser}>
          {t("onboarding.openBrowser")}
        </Button>
      </Toolbar>
      <Disclosure
        key={String(noBrowser)}
        variant="plain"
        title={t("onboarding.codeFallback")}
        defaultOpen={!browserUrl || noBrowser}
      >
        <p className="quiet">{t("onboarding.enterCode")}</p>
        <Toolbar className="mt-1">
          <code className="title select-text font-mono tracking-wider">{userCode}</code>
          <Button className="end" onClick={() => copyText(userCode)}>
            {t("onboarding.copyCode")}
          </Button>
        </Toolbar>
        <p className="small quiet mt-1 select-text break-all">{verificationUri}</p>
      </Disclosure>
    </div>
  );
}
