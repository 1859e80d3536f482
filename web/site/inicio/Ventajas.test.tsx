// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { Ventajas } from '@/site/inicio/Ventajas.tsx'

// Neither row sets recoger, and still the second expects 'Para recoger': a list that is absent
// counts as offered, while an empty one, as for domicilio, does not.
test.each([
  [['centro'], 'Hasta tu puerta'],
  [[], 'Para recoger'],
])('with branches that deliver %j the site promises "%s"', (domicilio, promesa) => {
  fijarEmpresaActual({ id: 'e1', ofrece: { domicilio } } as unknown as Empresa)
  const { unmount } = render(<Ventajas />)
  expect(screen.getByText(promesa)).toBeTruthy()
  unmount()
})
