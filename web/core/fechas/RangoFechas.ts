/** Whole days, as the device's calendar writes them: without `to` the one day of `from`, without `from` none are chosen yet. */
export interface RangoFechas {
  readonly from: Date | undefined
  readonly to?: Date | undefined
}
