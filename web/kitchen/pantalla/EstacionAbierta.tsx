import { useCallback, useEffect, useEffectEvent, useMemo, useState, useSyncExternalStore } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { CocinaEnVivo } from '@/kitchen/comandas/CocinaEnVivo.ts'
import type {
  CabezaDeComanda,
  ComandaPantalla,
  PlatilloCancelado,
} from '@/kitchen/comandas/ComandaPantalla.ts'
import type { DatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { concierne, filtrarPorArea } from '@/kitchen/comandas/vaAlArea.ts'
import { areaQueFiltra, type Estacion } from '@/kitchen/estacion/Estacion.ts'
import { Alarma } from '@/kitchen/pantalla/Alarma.ts'
import { EncabezadoCocina } from '@/kitchen/pantalla/EncabezadoCocina.tsx'
import { LetreroAlarma, LetreroSinConexion } from '@/kitchen/pantalla/Letreros.tsx'
import { resumenAllDay } from '@/kitchen/pantalla/resumenAllDay.ts'
import { textoDeCancelados, textoDeNueva } from '@/kitchen/pantalla/textosDeAviso.ts'
import { VistaEstacion } from '@/kitchen/pantalla/VistaEstacion.tsx'
import { VistaExpedidor } from '@/kitchen/pantalla/VistaExpedidor.tsx'
import { avisar } from '@/ui/avisos.tsx'

const TITULOS = { general: 'Cocina', expedidor: 'Expedidor' } as const

interface EstacionAbiertaProps {
  readonly estacion: Estacion
  readonly sucursal: string | null
  readonly datos: DatosEstacion
  readonly recargarProductos: () => Promise<void>
  readonly salir: () => void
}

/** A station at work: it follows the branch, rings, and shows what concerns it. */
export function EstacionAbierta({
  estacion,
  sucursal,
  datos,
  recargarProductos,
  salir,
}: EstacionAbiertaProps) {
  const area = estacion.modo === 'area' ? estacion.area : null
  const areaDe = useCallback((comanda: CabezaDeComanda) => areaQueFiltra(estacion, comanda), [estacion])
  const [alarma] = useState(() => new Alarma(new Audio('/sounds/sonidococina.mp3')))
  const estadoAlarma = useSyncExternalStore(alarma.suscribir, alarma.leer)
  useEffect(() => {
    const alTocar = (toque: Event) => {
      // Whoever does as the sign says means no dish: crossed off, nobody would cook it.
      if (alarma.leer() === 'sinPermiso') {
        toque.preventDefault()
        toque.stopPropagation()
      }
      alarma.alTocarPantalla()
    }
    document.addEventListener('click', alTocar, true)
    // A finger that moves the page to the new round clicks nothing.
    document.addEventListener('pointerdown', alarma.callar)
    return () => {
      document.removeEventListener('click', alTocar, true)
      document.removeEventListener('pointerdown', alarma.callar)
      alarma.callar()
    }
  }, [alarma])

  const alLlegar = useEffectEvent((nuevas: readonly ComandaPantalla[]) => {
    const mias = filtrarPorArea(nuevas, areaDe, datos)
    if (mias.length === 0) return
    alarma.sonar()
    if (estacion.modo === 'expedidor') return
    avisar.nota('Nueva Comanda', { lista: mias.map(textoDeNueva), grande: true })
  })
  const alCancelar = useEffectEvent((cancelados: readonly PlatilloCancelado[]) => {
    const mios = cancelados.filter(({ item, comanda }) => concierne(item, areaDe(comanda), datos))
    const texto = textoDeCancelados(mios)
    if (!texto) return
    alarma.sonar()
    avisar.error(texto.titulo, { descripcion: texto.descripcion, grande: true })
  })
  const [cocina] = useState(() => new CocinaEnVivo(datos.branchId))
  useEffect(() => {
    void recargarProductos()
    return cocina.iniciar({
      alLlegar: (nuevas) => alLlegar(nuevas),
      alCancelar: (cancelados) => alCancelar(cancelados),
    })
  }, [cocina, recargarProductos])

  const { comandas, tachados, fallo, actualizadaEn, enTiempoReal } = useSyncExternalStore(
    cocina.suscribir,
    cocina.leer,
  )
  const { enLinea } = useConexion()
  const sinConexion = fallo || !enLinea
  const visibles = useMemo(() => {
    const suyas = filtrarPorArea(comandas, areaDe, datos)
    if (area) return suyas
    // What this screen leaves out is crossed off by nobody: the rest has gone when all of that is done.
    return suyas.filter(
      (comanda) =>
        comandas.includes(comanda) || comanda.cancelados || comanda.items.some(({ id }) => !tachados.has(id)),
    )
  }, [comandas, area, areaDe, datos, tachados])
  const resumen = useMemo(() => resumenAllDay(visibles, tachados), [visibles, tachados])
  const leidas = actualizadaEn !== null
  return (
    <div className="flex h-dvh flex-col">
      <div className="relative">
        <LetreroAlarma alarma={estadoAlarma} />
        <EncabezadoCocina
          titulo={
            estacion.modo === 'area'
              ? estacion.area.name
              : (estacion.unicaArea?.name ?? TITULOS[estacion.modo])
          }
          sucursal={sucursal}
          comandas={visibles.length}
          linea={sinConexion ? 'caida' : enTiempoReal ? 'ok' : 'respaldo'}
          resumen={resumen}
          actualizar={cocina.actualizar}
          salir={salir}
        />
      </div>
      {estacion.sinExpedidor && (
        <p className="border-b bg-warning/12 px-4 py-2 text-sm text-pretty">
          Aquí nadie puede marcar “Listo”: falta el PIN del expedidor. El administrador lo pone en Áreas de
          preparación, en “Tiempos de la pantalla de cocina”.
        </p>
      )}
      {estacion.modo === 'expedidor' ? (
        <VistaExpedidor
          cocina={cocina}
          comandas={visibles}
          leidas={leidas}
          tachados={tachados}
          datos={datos}
        />
      ) : (
        <VistaEstacion
          comandas={visibles}
          leidas={leidas}
          tachados={tachados}
          datos={datos}
          area={area?.name ?? null}
        />
      )}
      {sinConexion && <LetreroSinConexion actualizadaEn={actualizadaEn} />}
    </div>
  )
}
