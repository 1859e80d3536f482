import { Hono } from 'hono'
import type { Plataforma } from '../plataforma.ts'

export function crearFunciones(_plataforma: Plataforma): Hono {
  return new Hono()
}
