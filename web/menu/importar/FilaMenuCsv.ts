/** A dish on its way into the menu, whether read from a file or typed. */
export interface FilaMenuCsv {
  readonly name: string
  /** By its name; one that the menu lacks is made. */
  readonly category: string
  readonly price: number
  readonly description: string
}

export const CATEGORIA_GENERAL = 'General'
export const LARGOS = { name: 120, category: 60, description: 500 } as const

/** The text without blanks around it, and no longer than its place. */
export function ajustar(texto: string | null | undefined, largo: number): string {
  // Half of an emoji is refused by the backend, with all that is sent along.
  return (texto ?? '')
    .trim()
    .slice(0, largo)
    .replace(/[\uD800-\uDBFF]$/, '')
}
