import { Hono } from 'hono'
import type { Plataforma } from '../plataforma.ts'

export function crearStorage(_plataforma: Plataforma): Hono {
  return new Hono()
}
