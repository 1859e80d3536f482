/** A dish on its way into the menu, whether read from a file or typed. */
export interface FilaMenuCsv {
  readonly name: string
  /** The category's name; a category that the menu lacks is made. */
  readonly category: string
  readonly price: number
  readonly description: string
}

export const CATEGORIA_GENERAL = 'General'
export const LARGOS = { name: 120, category: 60, description: 500 } as const

/** The text without blanks around it, and no longer than its place. */
export function ajustar(texto: string | null | undefined, largo: number): string {
  // Cut by whole signs: the backend refuses half of an emoji, and all that is sent with it.
  return (texto ?? '')
    .trim()
    .slice(0, largo)
    .replace(/[\uD800-\uDBFF]$/, '')
}
