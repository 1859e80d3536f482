import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'
import { factorDe, formatearCantidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { esCambio, useLoVisto } from '@/core/pedidos/useLoVisto.tsx'
import type { InsumoBodega } from '@/inventory/bodega/BodegaLeida.ts'
import { avisar } from '@/ui/avisos.tsx'
import { CampoCantidad, EntradaCantidad } from '@/ui/CampoCantidad.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { leerNumero, revisaLasCantidades, sonNumeros } from '@/ui/leerNumero.ts'
import { Segmentos } from '@/ui/Segmentos.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoAjusteBodegaProps {
  readonly bodegaId: string | null
  readonly insumo: InsumoBodega
  /** What the warehouse has of it, in its own unit. */
  readonly existencia: number
  readonly onGuardado: () => Promise<unknown>
  readonly onCerrar: () => void
}

type TipoAjuste = 'ajuste' | 'merma'

const CANTIDAD: Readonly<Record<TipoAjuste, string>> = {
  ajuste: 'Cantidad contada',
  merma: 'Cantidad que se tira',
}

/** Corrects what the warehouse has of an ingredient, and sets the minimum of which it warns. */
export function DialogoAjusteBodega({
  bodegaId,
  insumo,
  existencia,
  onGuardado,
  onCerrar,
}: DialogoAjusteBodegaProps) {
  const unidades = unidadesCaptura(insumo.unit)
  const [tipo, setTipo] = useState<TipoAjuste>('ajuste')
  const [cantidad, setCantidad] = useState('')
  const [unidad, setUnidad] = useState(unidades[0].etiqueta)
  const [motivo, setMotivo] = useState('')
  const [minimo, setMinimo] = useState('')
  const enviar = useEnvioUnico(onGuardado)
  const { volverAVer, aviso } = useLoVisto(async () => void (await onGuardado()))

  async function guardarAjusteBodega(): Promise<void> {
    if (!bodegaId) return
    if (!sonNumeros(cantidad, minimo)) return avisar.error(revisaLasCantidades())
    const falla = await guardar(bodegaId)
    if (falla === 'cambio') await volverAVer()
    if (falla === 'cambio') return
    if (falla) return avisar.error(falla)
    avisar.exito('Guardado')
    onCerrar()
  }

  /** Stores the quantity and the minimum. Gives what went wrong, 'cambio' where others have moved the stock, or null. */
  async function guardar(p_bodega: string): Promise<string | null> {
    const factor = factorDe(insumo.unit, unidad)
    if (cantidad.trim()) {
      const envio = await enviar('bodega_ajustar', {
        p_bodega,
        p_ingredient: insumo.id,
        p_tipo: tipo,
        p_cantidad: leerNumero(cantidad) * factor,
        p_motivo: motivo,
        p_visto: existencia,
      })
      if (esCambio(envio)) return 'cambio'
      if (!envio.hecho) return envio.mensaje
      // The quantity counts already, whatever becomes of the minimum: saved again, the same waste would leave twice.
      setCantidad('')
    }
    if (minimo.trim()) {
      const { error } = await rpcSeguro('bodega_fijar_minimo', {
        p_bodega,
        p_ingredient: insumo.id,
        p_minimo: leerNumero(minimo) * factor,
      })
      void onGuardado()
      if (error) return mensajeDeError(error)
    }
    return null
  }

  return (
    <DialogoFormulario
      titulo={`Ajustar ${insumo.name}`}
      descripcion="Conteo físico (lo que hay en bodega) o merma (lo que se tira). También puedes fijar el mínimo para la alerta."
      accion="Guardar"
      onEnviar={guardarAjusteBodega}
      onCerrar={onCerrar}
    >
      {aviso}
      <p className="text-sm text-muted-foreground tabular-nums">
        En bodega hay{' '}
        <strong className="text-foreground">{formatearCantidad(existencia, insumo.unit)}</strong>
      </p>
      <Segmentos
        aria-label="Qué se corrige"
        valor={tipo}
        onCambio={setTipo}
        opciones={[
          { valor: 'ajuste', etiqueta: 'Conteo físico' },
          { valor: 'merma', etiqueta: 'Merma' },
        ]}
      />
      <div className="grid grid-cols-[1fr_7rem] gap-2">
        <EntradaCantidad
          autoFocus
          aria-label={CANTIDAD[tipo]}
          placeholder={CANTIDAD[tipo]}
          valor={cantidad}
          onCambio={setCantidad}
        />
        <Selector
          aria-label="Unidad"
          valor={unidad}
          onCambio={setUnidad}
          opciones={unidades.map(({ etiqueta }) => ({ valor: etiqueta, etiqueta }))}
        />
      </div>
      <Entrada
        aria-label="Motivo"
        placeholder="Motivo (obligatorio si cambias la cantidad)"
        value={motivo}
        onChange={(evento) => setMotivo(evento.target.value)}
      />
      <CampoCantidad
        etiqueta={`Mínimo para alerta (en ${unidad})`}
        placeholder="Sin cambio"
        valor={minimo}
        onCambio={setMinimo}
      />
    </DialogoFormulario>
  )
}
