/** A shift that somebody has clocked. */
export interface Turno {
  readonly id: string
  readonly user_id: string
  readonly branch_id: string
  readonly clock_in: string
  /** Null while it goes on. */
  readonly clock_out: string | null
}
