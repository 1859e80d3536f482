/*
 * Edits the settings for what is held back from a month and shows the amounts that follow from
 * them. Typed values go straight up through onCambio; the parent merges them, recalculates, and
 * sends back both config and reparto, so the amounts move with each keystroke. Nothing is stored
 * until an administrator saves, and then the difference between config and guardada is written for
 * the branch. Other people see the same fields disabled and have no save button.
 */
import { useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import type { ConfiguracionReparto, Reparto } from '@/finance/reparto/calcularReparto.ts'
import type { RepartoRegistrado } from '@/finance/reparto/leerReparto.ts'
import { nombresDeProvisiones } from '@/finance/reparto/nombresDeProvisiones.ts'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Importe, Importes } from '@/ui/Importes.tsx'
import { escribirImporte, leerImporte, limpiarImporte, simboloDeImportes } from '@/ui/importe.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

interface QueSeApartaProps {
  readonly sucursal: string
  /**
   * The saved settings with the typed ones laid over them; guardada is the saved part alone, kept
   * so that the two can be compared.
   */
  readonly config: ConfiguracionReparto
  readonly guardada: ConfiguracionReparto
  /** Whether somebody has saved one yet. */
  readonly hayGuardada: boolean
  /**
   * Receives just the field that was touched, as in { iva_pct: 8 }. The parent has to merge it
   * with what was typed before, or the other edits would be lost.
   */
  readonly onCambio: (cambio: Partial<ConfiguracionReparto>) => void
  readonly reparto: Reparto
  readonly registrados: readonly RepartoRegistrado[]
}

/**
 * A function and not a constant, so that the names and the currency symbol are asked for at each
 * render. The keys are those of ConfiguracionReparto, which lets one loop read config[clave] and
 * report the change under the same key.
 */
const campos = (): readonly (readonly [keyof ConfiguracionReparto, string])[] => {
  const { aguinaldo, iva, isr } = nombresDeProvisiones()
  return [
    ['aguinaldo_dias', `${aguinaldo} (días)`],
    ['iva_pct', `${iva} (% de venta)`],
    ['isr_pct', `${isr} (% de ganancia)`],
    ['reserva_fija', `Reserva fija (${simboloDeImportes()})`],
  ]
}

/** The money that stays: for the staff's bonus, taxes and a reserve. */
export function QueSeAparta({
  sucursal,
  config,
  guardada,
  hayGuardada,
  onCambio,
  reparto,
  registrados,
}: QueSeApartaProps) {
  const nombres = nombresDeProvisiones()
  const esAdmin = useAuth().role === 'admin'
  const { ocupado, escribir } = useEscritura()
  // Adds up one figure, picked by the callback, over all registered distributions. Two of them
  // with iva 100 and isr 50, then iva 200 and isr 80, give 430 for taxes. With none registered the
  // sum starts and ends at 0.
  const apartado = (de: (datos: Reparto) => number) =>
    formatearMoneda(registrados.reduce((suma, { datos }) => suma + de(datos), 0))

  // Serves twice: its keys tell whether there is unsaved work to ask about, and its contents are
  // what guardar sends.
  const cambios = cambiosDe(config, guardada)
  usePreguntarPorCambios(Object.keys(cambios).length > 0)

  const guardar = () =>
    escribir(async () => {
      // An upsert creates the branch's row the first time and updates it afterwards. Only
      // branch_id, the changes and the time are sent, so settings that were not touched here keep
      // what the table holds.
      const { error } = await clienteBackend
        .from('reparto_config')
        .upsert({
          branch_id: sucursal,
          // The table begins with Mexico's days.
          ...(!hayGuardada && { aguinaldo_dias: config.aguinaldo_dias }),
          ...cambios,
          updated_at: new Date().toISOString(),
        })
        .abortSignal(limiteDeEspera())
      return error
    }, 'Provisiones guardadas')

  return (
    <Seccion titulo="Qué se aparta este mes">
      <div className="grid grid-cols-2 gap-3">
        {campos().map(([clave, etiqueta]) => (
          <Campo key={clave} etiqueta={etiqueta}>
            <EntradaNumero
              valor={config[clave]}
              disabled={!esAdmin}
              onCambio={(valor) => onCambio({ [clave]: valor })}
            />
          </Campo>
        ))}
      </div>
      <Importes>
        <Importe nombre={nombres.aguinaldo} monto={formatearMoneda(reparto.aguinaldo)} />
        <Importe nombre={nombres.iva} monto={formatearMoneda(reparto.iva)} />
        <Importe nombre={nombres.isr} monto={formatearMoneda(reparto.isr)} />
        <Importe nombre="Reserva" monto={formatearMoneda(reparto.reserva)} />
      </Importes>
      {config.iva_pct === 0 && config.isr_pct === 0 && (
        <p className="text-sm text-pretty text-warning">
          {nombres.iva} e {nombres.isr} en cero: define los porcentajes con tu contador o lo repartible saldrá
          inflado.
        </p>
      )}
      <p className="text-sm text-muted-foreground">
        Apartado en repartos anteriores: {nombres.aguinaldo.toLowerCase()}{' '}
        {apartado(({ aguinaldo }) => aguinaldo)}, impuestos {apartado(({ iva, isr }) => iva + isr)}. Cuando lo
        pagues, anótalo en los saldos como “Otro movimiento”: como gasto se les descontaría otra vez a los
        socios.
      </p>
      {esAdmin && (
        <Button
          variant="outline"
          ocupado={ocupado}
          className="justify-self-start"
          onClick={() => void guardar()}
        >
          Guardar provisiones
        </Button>
      )}
    </Seccion>
  )
}

interface EntradaNumeroProps {
  readonly valor: number
  readonly onCambio: (valor: number) => void
  readonly disabled: boolean
}

/** A number of at least 0. An emptied field counts as 0, and stays empty while somebody types. */
function EntradaNumero({ valor, onCambio, disabled }: EntradaNumeroProps) {
  // Null shows the formatted valor; a string shows exactly what was typed. Without it, text such
  // as "12." would be rewritten from the number while somebody is still typing the decimals.
  // Leaving the field sets it back to null.
  const [escrito, setEscrito] = useState<string | null>(null)
  return (
    <Entrada
      inputMode="decimal"
      autoComplete="off"
      disabled={disabled}
      className="text-right tabular-nums"
      value={escrito ?? escribirImporte(valor)}
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => {
        // Dropping the minus sign turns a typed -5 into 5, so that no negative setting reaches the
        // calculation.
        const texto = limpiarImporte(target.value).replace('-', '')
        setEscrito(texto)
        onCambio(leerImporte(texto))
      }}
      onBlur={() => setEscrito(null)}
    />
  )
}
