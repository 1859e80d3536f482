import { useState } from 'react'
import { fijarEnFila } from '@/core/backend/filas.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearMedida } from '@/core/cantidades/unidades.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import {
  cambiarEntrada,
  type EntradaDePartida,
  entradaSugerida,
  INSUMO_NUEVO,
  type UnidadNueva,
  unidadDeEntrada,
} from '@/finance/gastos/desglose/entradaDePartida.ts'
import {
  type Insumo,
  medidaDePartida,
  type Partida,
  type Sugerencia,
} from '@/finance/gastos/desglose/Partida.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { CampoCantidad } from '@/ui/CampoCantidad.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { leerNumero } from '@/ui/leerNumero.ts'
import { type OpcionDeSelector, Selector } from '@/ui/Selector.tsx'

const UNIDADES: readonly OpcionDeSelector<UnidadNueva>[] = [
  { valor: 'g', etiqueta: 'gramos' },
  { valor: 'ml', etiqueta: 'ml' },
  { valor: 'pza', etiqueta: 'piezas' },
]

interface PartidaPendienteProps {
  readonly partida: Partida
  readonly insumos: readonly Insumo[]
  readonly onResuelta: () => void
}

/** A line of a receipt that the backend could not place: somebody says what it is, or that it is no stock. */
export function PartidaPendiente({ partida, insumos, onResuelta }: PartidaPendienteProps) {
  const [sugerida] = useState(() => entradaSugerida(partida, insumos))
  const [entrada, setEntrada] = useState(sugerida)
  const [enCurso, setEnCurso] = useState<'entrada' | 'descarte' | null>(null)
  const cambiar = (cambios: Partial<EntradaDePartida>) =>
    setEntrada(cambiarEntrada(entrada, cambios, sugerida, insumos))
  const esNuevo = entrada.insumo === INSUMO_NUEVO
  const unidad = unidadDeEntrada(entrada, insumos)
  const { nota } = (partida.suggestion ?? {}) as Sugerencia

  async function darEntrada(): Promise<void> {
    const cantidad = leerNumero(entrada.cantidad)
    const nombre = entrada.nombre.trim()
    if (!(cantidad > 0)) return avisar.error(`Escribe cuánto entra, en ${unidad}`)
    if (esNuevo && !nombre) return avisar.error('Escribe el nombre del insumo')
    setEnCurso('entrada')
    const { data, error } = await rpcSeguro('aplicar_partida_gasto', {
      p_company: idEmpresaActual() ?? '',
      p_item: partida.id,
      p_qty: cantidad,
      ...(esNuevo ? { p_nuevo_nombre: nombre } : { p_ingredient: entrada.insumo }),
      p_nueva_unidad: entrada.unidad,
    })
    setEnCurso(null)
    if (error) {
      avisar.error(mensajeDeError(error))
    } else {
      const {
        ingrediente,
        unidad: suya,
        creado,
        contado,
      } = data as { ingrediente: string; unidad: string; creado: boolean; contado?: true }
      avisar.exito(
        contado
          ? `${ingrediente}: se contó después de esta compra, así que el stock no cambia. Si no estaba en el conteo, dale entrada en Inventario.`
          : `${ingrediente}: +${formatearMedida(cantidad, suya)}${creado ? ' (insumo nuevo)' : ''}`,
      )
    }
    // After a refusal too: somebody else may have resolved the line.
    onResuelta()
  }

  async function descartar(): Promise<void> {
    setEnCurso('descarte')
    const error = await fijarEnFila('expense_items', partida.id, { status: 'ignorado' })
    setEnCurso(null)
    if (error) avisar.error(mensajeDeError(error))
    onResuelta()
  }

  return (
    <div className="@container grid gap-3">
      <div>
        <p className="text-sm font-medium wrap-anywhere">{partida.description}</p>
        <p className="text-xs text-muted-foreground tabular-nums">{medidaDePartida(partida)}</p>
        {nota && <p className="text-xs text-warning">{nota}</p>}
      </div>
      <div className="grid grid-cols-2 items-start gap-3 @lg:grid-cols-4">
        <Campo etiqueta="Insumo" className="col-span-2">
          <SelectorBuscable
            valor={entrada.insumo}
            onCambio={(insumo) => cambiar({ insumo })}
            opciones={[
              { valor: INSUMO_NUEVO, etiqueta: '➕ Insumo nuevo…' },
              ...insumos.map(({ id, name, unit }) => ({ valor: id, etiqueta: `${name} (${unit})` })),
            ]}
            placeholder="Elegir insumo"
          />
        </Campo>
        {esNuevo && (
          <>
            <Campo etiqueta="Nombre" className="col-span-2">
              <Entrada value={entrada.nombre} onChange={({ target }) => cambiar({ nombre: target.value })} />
            </Campo>
            <Campo etiqueta="Unidad">
              <Selector
                valor={entrada.unidad}
                onCambio={(elegida) => cambiar({ unidad: elegida })}
                opciones={UNIDADES}
              />
            </Campo>
          </>
        )}
        <CampoCantidad
          etiqueta={`Entra (${unidad})`}
          placeholder="0"
          valor={entrada.cantidad}
          onCambio={(cantidad) => cambiar({ cantidad })}
        />
      </div>
      <div className="flex flex-wrap justify-end gap-2">
        <Button
          variant="ghost"
          ocupado={enCurso === 'descarte'}
          disabled={enCurso !== null}
          onClick={() => void descartar()}
        >
          No es inventario
        </Button>
        <Button ocupado={enCurso === 'entrada'} disabled={enCurso !== null} onClick={() => void darEntrada()}>
          Dar entrada
        </Button>
      </div>
    </div>
  )
}
