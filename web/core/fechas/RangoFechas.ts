/** Whole days of the device's calendar: without `to` the one day of `from`, without `from` none are chosen yet. */
export interface RangoFechas {
  readonly from: Date | undefined
  readonly to?: Date | undefined
}
