import type { BookingTask, PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import { bookingOfChange } from "@shared/travel/trip-presentation";

interface WorkRow {
  key: string;
  itemId: string;
  /** None where the order holds a task that belongs to no change of it. */
  change?: PlanChange;
  tasks: BookingTask[];
}

/** The changes of an order, each with its booking tasks, and then the tasks that no change accounts for. */
export function workRows(order: TripOrder, bookingId?: string): WorkRow[] {
  const changes = order.changes.map((change): WorkRow => {
    const itemId = bookingOfChange(order, change);
    const tasks = order.tasks.filter((task) => task.itemId === itemId);
    return { key: `change:${change.id}`, itemId, change, tasks };
  });
  const changed = new Set(changes.map(({ itemId }) => itemId));
  const others = order.tasks
    .filter(({ itemId }) => !changed.has(itemId))
    .map((task): WorkRow => ({ key: `task:${task.id}`, itemId: task.itemId, tasks: [task] }));
  return [...changes, ...others].filter(({ itemId }) => !bookingId || itemId === bookingId);
}
