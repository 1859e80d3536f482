import { PhoneCall } from 'lucide-react'
import { useRef, useState } from 'react'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { cambioDeTotal } from '@/core/pedidos/useLoVisto.tsx'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { validarDestinoCallCenter } from '@/ordering/entrega/validarDestinoCallCenter.ts'
import { recordarDireccion } from '@/service/callcenter/datosDeLlamada.ts'
import { destinoDeLlamada } from '@/service/callcenter/destinoDeLlamada.ts'
import { IndicadorPasos } from '@/service/callcenter/IndicadorPasos.tsx'
import {
  cambiarQuienLlama,
  cambiarTelefono,
  type Llamada,
  nuevaLlamada,
  PASOS_LLAMADA,
  type PasoLlamada,
} from '@/service/callcenter/Llamada.ts'
import { PasoCliente } from '@/service/callcenter/PasoCliente.tsx'
import { PasoConfirmar } from '@/service/callcenter/PasoConfirmar.tsx'
import { PasoEntrega } from '@/service/callcenter/PasoEntrega.tsx'
import { PasoPedido } from '@/service/callcenter/PasoPedido.tsx'
import { type Levantado, PedidoLevantado } from '@/service/callcenter/PedidoLevantado.tsx'
import { solicitudDeLlamada } from '@/service/callcenter/solicitudDeLlamada.ts'
import { useSucursalesDeReparto } from '@/service/callcenter/useSucursalesDeReparto.ts'
import { useTotalesLlamada } from '@/service/callcenter/useTotalesLlamada.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'
import { useTarea } from '@/ui/useTarea.ts'

const SOBRE_EL_PEDIDO = 'pedido por teléfono'

/** Takes an order on the phone, in the order in which people say it: who, where to, what. */
export default function CallCenter() {
  const [llamada, setLlamada] = useState(nuevaLlamada)
  const [categoria, setCategoria] = useState<string | null>(null)
  const [levantado, setLevantado] = useState<Levantado | null>(null)
  /**
   * The id of each new address of this customer: an agent who goes back a step and on again must not store it twice.
   */
  const recordadas = useRef(new Map<string, string>())

  const sucursales = useSucursalesDeReparto()
  const destino = destinoDeLlamada(llamada, sucursales.data ?? [])
  const sucursal = destino.sucursal?.id ?? null
  const totales = useTotalesLlamada(llamada, destino.sucursal)
  const cambiar = (cambios: Partial<Llamada>) => setLlamada((actual) => ({ ...actual, ...cambios }))
  const irA = (paso: PasoLlamada) => cambiar({ paso })
  const { quien } = llamada
  const anterior = PASOS_LLAMADA[PASOS_LLAMADA.indexOf(llamada.paso) - 1]
  // One step back in the call: off the page, the whole of it would be lost.
  useCerrarConAtras(() => enviando || (anterior && irA(anterior)), anterior && !levantado)

  // If the page goes while an answer is missing, the order may have arrived all the same: taken down again, it
  // would be cooked twice.
  usePreguntarPorCambios(llamada.lineas.length > 0 && !levantado)

  function validarPasoEntrega(): void {
    const { direccion, punto, cubren, aMano } = destino
    const validacion = validarDestinoCallCenter({
      tipo: llamada.tipo,
      direccion,
      hayPunto: punto !== null,
      sucursalesQueCubren: cubren.length,
      sucursalManual: aMano ? llamada.sucursalManual : null,
      sucursal,
    })
    if (!validacion.ok) {
      avisar.error(validacion.error)
      return
    }
    // Said before the order is taken down: told only at the end, the customer would have said it all for nothing.
    const horario = destino.sucursal?.horario()
    if (horario?.open === false) {
      avisar.error(`${destino.sucursal?.name} no toma pedidos ahora. ${horario.label}`)
      return
    }
    recordarDestino()
    irA('Pedido')
  }

  function recordarDestino(): void {
    if (llamada.tipo !== 'delivery' || quien.tipo !== 'cliente') return
    const { direccion: address, punto } = destino
    const { cliente, direcciones } = quien
    if (direcciones.some((conocida) => conocida.address === address)) return
    const id = recordadas.current.get(address) ?? nuevoUuid()
    recordadas.current.set(address, id)
    void recordarDireccion({
      id,
      customer_id: cliente.id,
      address,
      latitude: punto?.lat ?? null,
      longitude: punto?.lng ?? null,
      is_default: direcciones.length === 0,
    })
  }

  /** Brings the call to today's prices: a promotion may have ended while the customer was on the line. */
  async function ponerPreciosDeHoy(): Promise<string | undefined> {
    const hoy = await totales.recotizar()
    if (!hoy?.ok) return
    setLlamada((actual) => ({
      ...actual,
      lineas: actual.lineas.map((linea, i) => ({ ...linea, price: hoy.precios?.[i] ?? linea.price })),
    }))
    return cambioDeTotal(totales.total, hoy.total_a_pagar ?? totales.total)
  }

  const [enviando, levantarPedido] = useTarea(async (volverAVer: () => Promise<void>): Promise<void> => {
    if (quien.tipo !== 'cliente' || !destino.sucursal || llamada.lineas.length === 0 || enviando) return
    const { datos, fallo } = await invocarFuncion<{
      success?: boolean
      order_number?: string
      branch_name?: string
      sin_conexion?: boolean
    }>('create-external-order', solicitudDeLlamada(llamada, quien.cliente, destino, totales.total))
    avisar.retirar(SOBRE_EL_PEDIDO)
    if (fallo?.codigo === 'total_cambiado') return volverAVer()
    if (datos?.success) {
      // Stored once more: the line may have been dead when the address was taken down.
      recordarDestino()
      setLevantado({
        numero: datos.order_number ?? null,
        sucursal: datos.branch_name ?? destino.sucursal.name,
        sinComandera: datos.sin_conexion === true,
      })
      return
    }
    avisar.error(fallo?.mensaje ?? 'No se pudo levantar el pedido', {
      sobre: SOBRE_EL_PEDIDO,
      // The order had arrived by an earlier try. It cannot be changed from here, and the next customer is waiting.
      ...(fallo?.codigo === 'ya_levantado' && {
        accion: { texto: 'Levantar otro pedido', alPulsar: reiniciarLlamada },
        duracionMs: 30_000,
      }),
    })
  })

  function reiniciarLlamada(): void {
    recordadas.current.clear()
    setLevantado(null)
    setLlamada(nuevaLlamada())
  }

  function verPaso() {
    switch (llamada.paso) {
      case 'Cliente':
        return (
          <PasoCliente
            telefono={llamada.telefono}
            onTelefono={(telefono) => setLlamada((actual) => cambiarTelefono(actual, telefono))}
            quien={quien}
            onQuien={(nuevo) => {
              recordadas.current.clear()
              setLlamada((actual) => cambiarQuienLlama(actual, nuevo))
            }}
            onContinuar={() => irA('Entrega')}
          />
        )
      case 'Entrega':
        // Without the branches this step would say that nobody delivers to the address.
        if (!sucursales.data) {
          return sucursales.isError ? (
            <EstadoFallido
              titulo="No se pudieron cargar las sucursales"
              onReintentar={sucursales.refetch}
              reintentando={sucursales.isFetching}
            />
          ) : (
            <Cargando />
          )
        }
        return (
          <PasoEntrega
            llamada={llamada}
            destino={destino}
            sucursales={sucursales.data}
            onCambio={cambiar}
            onAtras={() => irA('Cliente')}
            onContinuar={validarPasoEntrega}
          />
        )
      case 'Pedido':
        return (
          <PasoPedido
            sucursal={sucursal}
            categoria={categoria}
            onCategoria={setCategoria}
            lineas={llamada.lineas}
            onLineas={(lineas) => cambiar({ lineas })}
            totales={totales}
            onAtras={() => irA('Entrega')}
            onContinuar={() => irA('Confirmar')}
          />
        )
      case 'Confirmar':
        return (
          quien.tipo === 'cliente' && (
            <PasoConfirmar
              llamada={llamada}
              cliente={quien.cliente}
              destino={destino}
              totales={totales}
              enviando={enviando}
              onFormaPago={(formaPago) => cambiar({ formaPago })}
              onAtras={() => irA('Pedido')}
              releer={ponerPreciosDeHoy}
              onLevantar={(volverAVer) => void levantarPedido(volverAVer)}
            />
          )
        )
    }
  }

  return (
    <Layout>
      <PageHeader titulo="Call Center" icono={PhoneCall}>
        {!levantado && <IndicadorPasos paso={llamada.paso} />}
      </PageHeader>
      {levantado ? <PedidoLevantado levantado={levantado} onOtro={reiniciarLlamada} /> : verPaso()}
    </Layout>
  )
}
