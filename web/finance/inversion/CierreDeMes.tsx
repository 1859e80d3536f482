/*
 * Shows which months of a branch are closed, what has changed in them since, and which closes were
 * undone; administrators can also close or reopen a month here. The lists come in as props, while
 * the selected month is local state that both buttons act on. Closing and reopening go through the
 * same call, told apart by its last argument, and share one busy flag, so neither button can be
 * used while the other's request runs.
 */
import { Lock } from 'lucide-react'
import { useState } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { fechaEnZona } from '@/core/fechas/fechaEnZona.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { textoDelCambio } from '@/finance/inversion/cambioDesdeCierre.ts'
import { cerrarMes } from '@/finance/inversion/cerrarMes.ts'
import type { Cierre, Cierres } from '@/finance/inversion/leerCierres.ts'
import { fechaCorta } from '@/finance/libros/fechasDeLibros.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface CierreDeMesProps extends Cierres {
  readonly sucursal: string
  /**
   * The day as text, from which the months on offer are counted.
   */
  readonly hoy: string
}

export function CierreDeMes({ sucursal, hoy, cerrados, reabiertos }: CierreDeMesProps) {
  // Decides only whether the controls are drawn; the lists above them are shown to whoever gets
  // this section.
  const esAdmin = useAuth().role === 'admin'
  // Asks for thirteen months and drops the first. The added "-01" turns a month into its first
  // day, the form in which `Cierre.mes` and the call to close it carry a month.
  const [, ...meses] = ultimosMeses(13, fechaDeTexto(hoy)).map((mes) => `${mes}-01`)
  // The empty string stands in where there is no month to offer.
  const [mes, setMes] = useState(meses[0] ?? '')
  const { ocupado, escribir } = useEscritura()
  // Compared as text, so both sides must be written as first days. Undefined means that the
  // selected month is not among the closed ones.
  const elegido = cerrados.find((uno) => uno.mes === mes)

  async function reabrir(): Promise<void> {
    // The question quotes the profit of the close about to be undone, so it can be asked only
    // where there is one. For a month that is not in the list the call goes out without asking.
    if (!elegido || (await confirmar(preguntaAlReabrir(elegido)))) {
      await escribir(() => cerrarMes(sucursal, mes, false), 'Mes reabierto')
    }
  }

  return (
    <div className="lg:col-span-2">
      <Seccion
        conMarco
        titulo="Cierre de mes"
        descripcion="Al cerrar, los números del mes quedan fijos para los inversionistas. Si después corriges algo, reabre y vuelve a cerrar."
      >
        {cerrados.length === 0 ? (
          <p className="text-sm text-muted-foreground">Ningún mes cerrado todavía.</p>
        ) : (
          <ul className="flex flex-wrap gap-2">
            {cerrados.map((cerrado) => (
              <li key={cerrado.mes}>
                <Insignia tono={cerrado.cambio ? 'alerta' : 'exito'}>
                  <Lock aria-hidden />
                  {nombreDeMes(cerrado.mes)}
                </Insignia>
              </li>
            ))}
          </ul>
        )}
        <ul className="grid gap-1 text-sm text-pretty text-muted-foreground empty:hidden">
          {cerrados.map(
            ({ mes: uno, cambio }) =>
              cambio && (
                <li key={uno}>
                  {nombreDeMes(uno)} · {textoDelCambio(cambio)}
                </li>
              ),
          )}
          {reabiertos.map(({ mes: uno, cerrado_at, reabierto_at, utilidad_neta }) => (
            <li key={`${uno} ${reabierto_at}`}>
              {nombreDeMes(uno)} estuvo cerrado con una ganancia de {formatearMoneda(utilidad_neta)}, del{' '}
              {fechaCorta(fechaEnZona(cerrado_at))} al {fechaCorta(fechaEnZona(reabierto_at))}.
            </li>
          ))}
        </ul>
        {esAdmin && (
          <div className="flex flex-wrap gap-2">
            <Selector
              aria-label="Mes"
              valor={mes}
              onCambio={setMes}
              opciones={meses.map((valor) => ({ valor, etiqueta: nombreDeMes(valor) }))}
              className="w-48 max-sm:w-full"
            />
            <Button
              ocupado={ocupado}
              onClick={() => void escribir(() => cerrarMes(sucursal, mes, true), 'Mes cerrado')}
            >
              Cerrar mes
            </Button>
            <Button variant="outline" disabled={ocupado} onClick={() => void reabrir()}>
              Reabrir
            </Button>
          </div>
        )}
      </Seccion>
    </div>
  )
}

/**
 * Takes the profit from the close itself, not from today's books, because that is the figure about
 * to disappear from view. The month is put in lower case as it stands in the middle of a sentence.
 */
const preguntaAlReabrir = ({ mes, utilidad_neta }: Cierre) => ({
  titulo: `¿Reabrir ${nombreDeMes(mes).toLowerCase()}?`,
  texto: `Los inversionistas dejarán de ver la ganancia de ${formatearMoneda(utilidad_neta)} con la que se cerró, y verán lo que digan los libros hoy. Aquí queda anotada.`,
  accion: 'Reabrir',
  destructiva: true,
})
