import { TravelRecords, type TravelRecordsProps } from "../forms/travel-records";
import { Timesheet } from "./timesheet";

/** The time spent on a trip, or on all of them. */
export function TravelTime(props: TravelRecordsProps) {
  return (
    <TravelRecords {...props}>
      {(state, refresh) => <Timesheet {...props} state={state} refresh={refresh} />}
    </TravelRecords>
  );
}
