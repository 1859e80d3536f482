import { Hono } from 'hono'
import type { Plataforma } from '../plataforma.ts'

export function crearRest(_plataforma: Plataforma): Hono {
  return new Hono()
}
