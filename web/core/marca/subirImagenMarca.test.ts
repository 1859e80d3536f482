/*
 * Tests the upload of brand images against a mocked storage client: first the refusals, which must
 * not reach `upload`, then one file that passes.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { subirImagenMarca } from '@/core/marca/subirImagenMarca.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('an image that fits goes to a new name below its restaurant; others never leave the device', async () => {
  // The clock stands still, so the stored name ends in 1700.
  vi.useFakeTimers({ now: 1700 })
  const upload = vi.fn().mockResolvedValue({ error: null })
  vi.spyOn(clienteBackend.storage, 'from').mockReturnValue({ upload } as never)
  // The four letters count towards the size, hence the subtraction.
  const imagen = (bytes: number, type = 'image/png') =>
    new File(['GIF8', new Uint8Array(bytes - 4)], 'logo.png', { type })

  // Both untyped and a byte too large: the format is checked first.
  await expect(subirImagenMarca('e1', 'logo', imagen(2_097_153, ''))).rejects.toThrow('Formato no permitido')
  await expect(subirImagenMarca('e1', 'logo', imagen(2_097_153))).rejects.toThrow(
    'La imagen pesa más de 2 MB.',
  )
  const documento = new File(['%PDF-1.4'], 'portada.jpg', { type: 'image/jpeg' })
  await expect(subirImagenMarca('e1', 'og', documento)).rejects.toThrow('“portada.jpg” no es una foto')
  expect(upload).not.toHaveBeenCalled()

  // Exactly 2 MB still fits. The accented letter and the space are dropped from the name.
  expect(await subirImagenMarca('e1', 'lógo claro-2', imagen(2_097_152))).toBe(
    '/storage/v1/object/public/company-assets/e1/branding/lgoclaro-2-1700.png',
  )
  expect(upload.mock.calls[0]?.[2]).toMatchObject({ contentType: 'image/png', upsert: false })
})
