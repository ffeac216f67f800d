import { cx } from "@renderer/kit/class-names";
import { drivingFieldProps, OptionList, OptionRow } from "@renderer/kit/option-list";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import type { EngineModel } from "@shared/engine/rpc";
import { ArrowLeft, ArrowRight, Check, Search } from "lucide-react";
import { useTranslation } from "react-i18next";
import { isSameModel, modelName, modelRecencyKey } from "./model-list";
import styles from "./pickers.module.css";
import { useModelChoice } from "./use-model-choice";

const EMPTY_LIST_KEYS = {
  loading: "common.loading",
  failed: "models.selector.loadFailed",
  loaded: "models.selector.noModelsMatch",
} as const;

export function ModelPanel({ onChosen }: { onChosen(): void }) {
  const { t } = useTranslation();
  const current = useAppStore((state) => state.sessionState?.model);
  const { state, query, setQuery, models, list, effort, handleSelect, handleSearchKeyDown } =
    useModelChoice(onChosen);
  const placeholder = t("models.selector.searchPlaceholder");

  return (
    <>
      {current && (
        <div className={styles.modelCurrent}>
          <p className="small quiet">{t("models.selector.current")}</p>
          <ModelLabel model={current} />
        </div>
      )}
      <label className="query">
        <Search className="icon" />
        <input
          data-autofocus
          aria-label={placeholder}
          placeholder={placeholder}
          spellCheck={false}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={handleSearchKeyDown}
          {...drivingFieldProps(list, models.length)}
        />
      </label>
      {models.length === 0 ? (
        <p className={cx(styles.modelStatus, state === "failed" ? "warn" : "quiet")} role="status">
          {state === "loading" && <Spinner tiny />}
          {t(EMPTY_LIST_KEYS[state])}
        </p>
      ) : (
        <>
          <p className={cx("small quiet", styles.modelEffort)}>
            <span className="mr-auto" aria-live="polite">
              {t("thinking.effortWithLevel", { level: effort })}
            </span>
            <ArrowLeft className="icon tiny" />
            <ArrowRight className="icon tiny" />
          </p>
          <OptionList list={list} label={t("models.selector.selectModel")}>
            {models.map((model, index) => {
              const isCurrent = isSameModel(model, current);
              return (
                <OptionRow
                  key={modelRecencyKey(model)}
                  list={list}
                  index={index}
                  current={isCurrent}
                  onSelect={() => handleSelect(model)}
                >
                  <ModelLabel model={model} />
                  {isCurrent && <Check className="icon text-tone" />}
                </OptionRow>
              );
            })}
          </OptionList>
        </>
      )}
    </>
  );
}

function ModelLabel({ model }: { model: EngineModel }) {
  return (
    <span className="name grid">
      <span className="cut font-medium">{modelName(model)}</span>
      <span className="cut small quiet">
        {model.provider} · {model.id}
      </span>
    </span>
  );
}
