/*
 * Follows a stored picture from the reference that is saved to the address that is shown, with the
 * backend's address changed in between.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { referenciaDeArchivo, urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import { urlImagenOptimizada } from '@/core/imagenes/urlImagenOptimizada.ts'

afterEach(() => vi.unstubAllEnvs())

test('a stored picture names no machine; whoever shows it finds it at the backend of the moment', () => {
  const foto = referenciaDeArchivo('avatars', 'e1/u1/mi foto.png')
  expect(foto).toBe('/storage/v1/object/public/avatars/e1/u1/mi%20foto.png')
  vi.stubEnv('VITE_SUPABASE_URL', '')
  expect(urlArchivo(foto)).toBe(foto)
  // The variable is read at each call, so the same reference gets the new address. Its closing
  // slash is dropped, or two would meet.
  vi.stubEnv('VITE_SUPABASE_URL', 'https://datos.example/')
  expect(urlArchivo(foto)).toBe(`https://datos.example${foto}`)
  expect(urlImagenOptimizada(foto, 200)).toMatch(
    /^https:\/\/datos\.example\/storage\/v1\/render\/.*width=200/,
  )
  for (const otra of ['https://otra.example/foto.png', '/favicon.svg']) expect(urlArchivo(otra)).toBe(otra)
})
