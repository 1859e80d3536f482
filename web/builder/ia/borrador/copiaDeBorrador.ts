import { recordarEnDisco } from '@/builder/guardado/copiaEnDisco.ts'
import { recordadoJson } from '@/core/local/memoriaDeEquipo.ts'

type Parte = 'respuestas' | 'menu' | 'revision'

/** With this begin the keys of all that is kept of a draft. */
export const claveDeCopias = (borrador: string) => `tavrix-sitio-ia-${borrador}-`

export const claveDeCopia = (borrador: string, parte: Parte) => `${claveDeCopias(borrador)}${parte}`

/** What was typed into a step and not stored yet. Phones end pages without a word, so this device remembers it. */
export const leerCopia = (borrador: string, parte: Parte): unknown =>
  recordadoJson(claveDeCopia(borrador, parte))

/** A null removes it. */
export const guardarCopia = (borrador: string, parte: Parte, valor: object | null): void =>
  recordarEnDisco(claveDeCopia(borrador, parte), valor && JSON.stringify(valor))
