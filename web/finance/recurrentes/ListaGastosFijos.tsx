/*
 * Lists the fixed expenses of the current branch with their monthly total, and opens the dialog
 * that adds or changes one. Three separate readings feed it: the expenses, what was charged by
 * card this month, and whether a terminal is connected. For Mexico a commission on the card sales
 * is worked out and added to the total, though it is no row of the list and has a box of its own.
 * `ListaRecurrente` draws the lines and calls back with an id, which is turned into the full row
 * here.
 */
import { CalendarClock, Copy } from 'lucide-react'
import { useState } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { paisEmpresa, tasaImpuesto } from '@/core/empresa/empresaActual.ts'
import { useLibro } from '@/finance/libros/useLibro.ts'
import { DialogoGastoFijo } from '@/finance/recurrentes/DialogoGastoFijo.tsx'
import { ListaRecurrente, SinDato } from '@/finance/recurrentes/ListaRecurrente.tsx'
import {
  type GastoFijo,
  leerCobradoConTarjeta,
  leerGastosFijos,
  leerTerminalConectada,
} from '@/finance/recurrentes/leerRecurrentes.ts'
import {
  categoriasFijos,
  comisionTerminal,
  frecuenciasFijos,
  totalMensual,
} from '@/finance/recurrentes/recurrentes.ts'
import { useTerminar } from '@/finance/recurrentes/useTerminar.ts'
import { etiquetaDeCategoria } from '@/finance/registros/etiquetaDeCategoria.ts'
import { Button } from '@/ui/Button.tsx'
import { copiarTexto } from '@/ui/copiarTexto.ts'

/** What the branch pays whether it sells or not. */
export default function ListaGastosFijos() {
  // Undefined until it has been read, and handed on like that as `lineas`, so the list can tell an
  // unfinished reading from a branch without expenses.
  const { datos: gastos, falla } = useLibro({ clave: ['fijos'], leer: leerGastosFijos })
  // Counts as 0 until it is read, so the total first stands without the commission and rises when
  // the figure arrives.
  const { datos: conTarjeta = 0 } = useLibro({ clave: ['conTarjeta'], leer: leerCobradoConTarjeta })
  // Has no default on purpose of the test below: the advice to connect appears on a clear `false`,
  // not while the answer is unknown.
  const { datos: conectada } = useLibro({ clave: ['terminalConectada'], leer: leerTerminalConectada })
  const terminar = useTerminar('Gasto terminado')
  // Holds the row to be edited, the word for a new one, or null while the dialog is closed. As it
  // is the row itself and not its id, a fresh reading of the list does not change what the open
  // dialog was given.
  const [editado, setEditado] = useState<GastoFijo | 'nuevo' | null>(null)
  // Its rate is known for Mexico alone.
  const hayTerminal = paisEmpresa().code === 'MX'
  // Outside Mexico this is 0, so adding it to the total changes nothing, and the box and the words
  // about it in the title are left out by the same condition.
  const comision = hayTerminal ? comisionTerminal(conTarjeta, tasaImpuesto()) : 0
  // Ended expenses are passed on with their flag and not filtered here; how they count is left to
  // `totalMensual`. Before the first reading it gets an empty list.
  const total = totalMensual(
    (gastos ?? []).map(({ amount, frequency, is_active }) => ({
      monto: amount,
      frecuencia: frequency,
      activo: is_active,
    })),
  )

  // If the id of a pressed line is no longer among the expenses, `onEditar` sets null and no
  // dialog opens. Closing sets null as well, which unmounts the dialog, so the next one starts
  // with fields of its own.
  return (
    <ListaRecurrente
      titulo="Gastos Fijos de Operación"
      total={total + comision}
      deQue={hayTerminal ? ' (incluye comisión de terminal)' : ''}
      icono={CalendarClock}
      agregar="Agregar Gasto Fijo"
      vacia="No hay gastos fijos registrados"
      columnas={['Nombre', 'Monto', 'Categoría', 'N° de servicio']}
      lineas={gastos?.map(({ id, name, amount, frequency, is_active, category, service_number }) => ({
        id,
        nombre: name,
        monto: amount,
        frecuencia: etiquetaDeCategoria(frecuenciasFijos, frequency),
        activo: is_active,
        datos: [
          category ? etiquetaDeCategoria(categoriasFijos, category) : <SinDato key="categoria">-</SinDato>,
          service_number ? (
            <Button
              key="servicio"
              variant="outline"
              size="sm"
              title="Copiar número de servicio"
              onClick={() => void copiarTexto(service_number, 'Número de servicio copiado')}
              className="font-mono pointer-coarse:h-11"
            >
              {service_number}
              <Copy aria-hidden />
            </Button>
          ) : (
            <SinDato key="servicio">—</SinDato>
          ),
        ],
      }))}
      falla={falla}
      onAgregar={() => setEditado('nuevo')}
      onEditar={(id) => setEditado(gastos?.find((uno) => uno.id === id) ?? null)}
      onTerminar={terminar}
    >
      {hayTerminal && (
        <div className="flex items-center gap-4 rounded-xl bg-muted px-4 py-3 text-sm">
          <div className="min-w-0 grow">
            <p className="font-medium">Comisión terminal Mercado Pago</p>
            <p className="text-pretty text-muted-foreground tabular-nums">
              3.5% + IVA sobre {formatearMoneda(conTarjeta)} con tarjeta este mes · se suma al total
            </p>
            {conectada === false && conTarjeta > 0 && (
              <p className="text-pretty text-muted-foreground">
                La ganancia no la descuenta: conecta Mercado Pago en Terminal, o anota como gasto lo que te
                cobra tu banco.
              </p>
            )}
          </div>
          <p className="text-base font-semibold tabular-nums">{formatearMoneda(comision)}</p>
        </div>
      )}
      {editado && (
        <DialogoGastoFijo gasto={editado === 'nuevo' ? null : editado} onCerrar={() => setEditado(null)} />
      )}
    </ListaRecurrente>
  )
}
