/*
 * Checks which delivery settings of a branch let the site announce free delivery.
 */
import { expect, test } from 'vitest'
import { muestraEnvioGratis } from '@/site/marco/envioGratis.ts'

// A missing `envio_gratis` counts as yes but a null one as no; a missing fee counts as 0.
test.each([
  [{ delivery_fee: 0, envio_gratis: true }, true],
  [{ delivery_fee: null, delivery_enabled: null }, true],
  [{ delivery_fee: 0, envio_gratis: null }, false],
  [{ delivery_fee: 0, envio_gratis: true, delivery_enabled: false }, false],
  [{ delivery_fee: 25, envio_gratis: true }, false],
  [null, false],
])('%j announces free delivery: %s', (ajustes, anuncia) => {
  expect(muestraEnvioGratis(ajustes as Parameters<typeof muestraEnvioGratis>[0])).toBe(anuncia)
})
