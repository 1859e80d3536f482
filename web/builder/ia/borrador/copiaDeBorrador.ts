import { recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

type Parte = 'respuestas' | 'menu' | 'revision'

export const claveDeCopia = (borrador: string, parte: Parte) => `tavrix-sitio-ia-${borrador}-${parte}`

/** What was typed into a step and not stored yet. Phones end pages without a word, so this device remembers it. */
export const leerCopia = (borrador: string, parte: Parte): unknown =>
  recordadoJson(claveDeCopia(borrador, parte))

/** A null removes it. */
export const guardarCopia = (borrador: string, parte: Parte, valor: object | null): void =>
  recordar(claveDeCopia(borrador, parte), valor && JSON.stringify(valor))
