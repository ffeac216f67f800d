export { type CatalogEntry, catalog } from "./catalog";
export { changeDiff, type ItemChange, same } from "./changes";
export { classify, GROUPS, type GroceryGroup } from "./classify";
export { addDays, dateValid, HOUSEHOLD_TIME_ZONE, localToday, weekStart } from "./days";
export { applicableFeedback, calendarFor, needsReview, relevantSource } from "./evidence";
export * from "./grocery-state";
export { estimate, proposeWeek } from "./propose";
export { type GroceryOrder, type GrocerySources, validateSources } from "./sources";
export { suggested } from "./suggested";
