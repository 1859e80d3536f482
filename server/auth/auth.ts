import { Hono } from 'hono'
import type { Plataforma } from '../plataforma.ts'

export function crearAuth(_plataforma: Plataforma): Hono {
  return new Hono()
}
