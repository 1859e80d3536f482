import { expect, test } from 'vitest'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'

test('people read what a function tells them, and never of columns and constraints', () => {
  const leer = (code: string, message: string) => palabrasDelError({ code, message }, 'Intenta de nuevo')
  expect(leer('P0001', 'Stock insuficiente')).toBe('Stock insuficiente')
  expect(leer('22003', 'numeric field overflow')).toMatch(/^Revisa lo que escribiste/)
  for (const code of ['PGRST303', 'PT401']) expect(leer(code, 'JWT expired')).toMatch(/^Tu sesión terminó/)
  const sinCorreo = 'over_email_send_rate_limit'
  expect(leer(sinCorreo, 'you can only request this after 60 seconds')).toMatch(/^Revisa si ya te llegó/)
  expect(leer(sinCorreo, 'email rate limit exceeded')).toMatch(/no salió/)
  expect(leer('42501', 'new row violates row-level security policy')).toBe('Intenta de nuevo')
})
