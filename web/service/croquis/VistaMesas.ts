/**
 * The two table views; `SelectorVistaMesas` saves these very strings.
 */
export type VistaMesas = 'list' | 'floorplan'
