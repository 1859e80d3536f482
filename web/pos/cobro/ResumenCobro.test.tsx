// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { importesCobro } from '@/pos/cobro/importesCobro.ts'
import { ResumenCobro } from '@/pos/cobro/ResumenCobro.tsx'
import type { CuentaAbierta } from '@/pos/cuentas/CuentaAbierta.ts'

test('what a guest has paid by card on the site is not called due at the till', () => {
  const cuenta = { orders: [], totalAmount: 430, deliveryFeeTotal: 35, clubPrevio: 0, promoDiscount: 0 }
  const mostrar = (paidOnline: boolean) => {
    const suya = { ...cuenta, paidOnline } as unknown as CuentaAbierta
    return render(
      <ResumenCobro
        cuenta={suya}
        anulados={[]}
        importes={importesCobro(suya, null, 0, 0)}
        onAnular={() => {}}
      />,
    )
  }
  const porCobrar = mostrar(false)
  expect(screen.getByText('Total a Cobrar:')).toBeTruthy()
  porCobrar.unmount()
  mostrar(true)
  expect(screen.getByText('Total:')).toBeTruthy()
  expect(screen.queryByText('Total a Cobrar:')).toBeNull()
})
