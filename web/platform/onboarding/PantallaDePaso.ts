/** What the wizard gives to the screen of a step. */
export interface PantallaDePaso {
  /**
   * Records the step and shows the next one. Called only once the step's own writes have succeeded. When the record
   * fails, the person is told and the step stays.
   */
  readonly onListo: () => Promise<void>
  /** Shows the next step and records nothing. */
  readonly onSaltar: () => void
}
