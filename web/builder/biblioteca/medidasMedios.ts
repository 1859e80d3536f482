import type { RegistroVideo } from '@/builder/videos/videosSitio.ts'

const MEGA = 1_048_576

/** A file's size as people compare it: exact while it is small. */
export function formatoMB(bytes: number | null | undefined): string {
  if (!bytes) return '—'
  return `${(bytes / MEGA).toFixed(bytes > 10 * MEGA ? 0 : 1)} MB`
}

/** What the names of a photo's files begin with, in all its widths. */
export function idDeFoto(url: string): string {
  return /\/(sitio-[a-z0-9]+)-\d+\./.exec(url)?.[1] ?? url
}

const sumar = (valores: Readonly<Record<string, number>>) =>
  Object.values(valores).reduce((suma, valor) => suma + valor, 0)

export const pesoDeVideo = ({ pesos = {} }: Pick<RegistroVideo, 'pesos'>): number => sumar(pesos)

export const pesoDeTodas = sumar
