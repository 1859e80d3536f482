// How the database says no. Any other refusal is told in its own words.

/** The row is there already, or another one that it may not repeat. */
export const REPETIDA = '23505'
/** Something else still needs the row. */
export const EN_USO = '23503'
/** Not, or no longer, for this person to write. */
export const SIN_DERECHO = '42501'
/** A write that asks for its row back and gets none: somebody has deleted it, or keeps it from this person. */
export const SIN_FILA = 'PGRST116'
