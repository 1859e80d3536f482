import { useQueryClient } from '@tanstack/react-query'
import type { Ref } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useLugarGuardado } from '@/core/pantalla/useLugarGuardado.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { servicioReciente } from '@/core/sucursal/useServicio.ts'
import { conLasCerradas } from '@/finance/ventas/conLasCerradas.ts'
import { porcentajeDe } from '@/reports/cifras/porcentajeDe.ts'
import { Apartado } from '@/reports/panel/Apartado.tsx'
import { compararSucursales, NADA, sumar, type VentaDeSucursal } from '@/reports/panel/compararSucursales.ts'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

const ENTRE_LECTURAS_MS = 60_000

/** How the branches do against each other, for whoever runs several. */
export function ComparativoSucursales() {
  const { role } = useAuth()
  const { branches, loading } = useBranch()
  const varias = branches.filter(({ is_active }) => is_active).length > 1
  const { hueco, medir } = useLugarGuardado(
    'comparativo-sucursales',
    loading ? undefined : varias && (role === 'admin' || role === 'co_admin'),
  )
  if ((role !== 'admin' && role !== 'co_admin') || !varias) return hueco
  return <Comparativo ref={medir} />
}

function Comparativo({ ref }: { readonly ref: Ref<HTMLElement> }) {
  const { branches: todas, currentBranchId, setCurrentBranch } = useBranch()
  const branches = todas.filter(({ is_active }) => is_active)
  const consultas = useQueryClient()
  const { datos } = useLectura({
    clave: ['inicio-comparativo', branches.map(({ id }) => id)],
    leer: async () =>
      compararSucursales(await conLasCerradas(branches), (id) => servicioReciente(consultas, id)),
    cadaMs: ENTRE_LECTURAS_MS,
    recordada: true,
  })
  const ventas = branches.map(({ id }) => datos?.get(id) ?? NADA)
  const total = sumar([...(datos?.values() ?? [])])
  const cerradas = sumar(
    [...(datos ?? [])]
      .filter(([sucursal]) => !branches.some(({ id }) => id === sucursal))
      .map(([, una]) => una),
  )
  const entero = (monto: number) => (datos ? formatearMoneda(monto, 'lista') : '—')
  const cifras = ({ hoy, cuentas }: VentaDeSucursal, sinCuentas: string) => (
    <>
      <Celda className="text-right">{entero(hoy)}</Celda>
      <Celda className="text-right">{datos ? cuentas : '—'}</Celda>
      <Celda className="text-right">{cuentas > 0 ? entero(hoy / cuentas) : sinCuentas}</Celda>
    </>
  )
  return (
    <Apartado ref={ref} titulo="Todas las sucursales">
      <Tabla className="max-sm:[&_td]:px-2 max-sm:[&_th]:px-2">
        <thead>
          <tr>
            <CeldaTitulo>Sucursal</CeldaTitulo>
            {['Hoy', 'Cuentas', 'Ticket', 'Mes', '% del mes'].map((titulo) => (
              <CeldaTitulo key={titulo} className="text-right">
                {titulo}
              </CeldaTitulo>
            ))}
          </tr>
        </thead>
        <tbody>
          {branches.map(({ id, name }, lugar) => {
            const venta = ventas[lugar] ?? NADA
            return (
              <Fila key={id} className={id === currentBranchId ? 'bg-accent' : ''}>
                <Celda className="py-0">
                  <button
                    type="button"
                    title="Ver esta sucursal"
                    aria-current={id === currentBranchId || undefined}
                    onClick={() => setCurrentBranch(id)}
                    className="min-h-11 text-left font-medium text-enfasis underline-offset-4 hover:underline"
                  >
                    {name}
                  </button>
                </Celda>
                {cifras(venta, entero(0))}
                <Celda className="text-right">{entero(venta.mes)}</Celda>
                <Celda className="text-right">
                  {total.mes > 0 ? `${porcentajeDe(venta.mes, total.mes)} %` : '—'}
                </Celda>
              </Fila>
            )
          })}
          {cerradas.mes > 0 && (
            <Fila>
              <Celda>Sucursales cerradas</Celda>
              {cifras(cerradas, entero(0))}
              <Celda className="text-right">{entero(cerradas.mes)}</Celda>
              <Celda className="text-right">{porcentajeDe(cerradas.mes, total.mes)} %</Celda>
            </Fila>
          )}
          <Fila className="font-semibold">
            <Celda>Total</Celda>
            {cifras(total, '—')}
            <Celda className="text-right">{entero(total.mes)}</Celda>
            <Celda />
          </Fila>
        </tbody>
      </Tabla>
      <p className="text-xs text-muted-foreground">
        Toca una sucursal para ver su detalle abajo y en el resto del sistema.
      </p>
    </Apartado>
  )
}
