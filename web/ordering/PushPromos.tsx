import { Megaphone, Send, Smartphone } from 'lucide-react'
import { useState } from 'react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { Layout } from '@/core/marco/Layout.tsx'
import { PageHeader } from '@/core/marco/PageHeader.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import {
  type Campana,
  estaCompleta,
  MENSAJE_MAXIMO,
  PAGINAS,
  TITULO_MAXIMO,
} from '@/ordering/push/Campana.ts'
import { contarDispositivos, leerCampanas } from '@/ordering/push/leerCampanas.ts'
import { UltimasEnviadas } from '@/ordering/push/UltimasEnviadas.tsx'
import { useEnvioDeCampana } from '@/ordering/push/useEnvioDeCampana.ts'
import { VistaPrevia } from '@/ordering/push/VistaPrevia.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

const NUEVA: Campana = {
  titulo: '',
  mensaje: '',
  destino: 'all',
  sucursal: undefined,
  pagina: '/promociones',
}
const DESTINOS = [
  { valor: 'all', etiqueta: 'Todos los clientes' },
  { valor: 'branch', etiqueta: 'Por sucursal' },
] as const

/** Promotions that ring on the phones of the restaurant's customers. */
export default function PushPromos() {
  const { branches } = useBranch()
  const dispositivos = useLectura({ clave: ['dispositivos'], leer: contarDispositivos })
  const enviadas = useLectura({ clave: ['campanas'], leer: leerCampanas })
  const [campana, setCampana] = useState(NUEVA)
  const cambiar = (cambios: Partial<Campana>) => setCampana({ ...campana, ...cambios })
  const { enviando, enviar } = useEnvioDeCampana()
  usePreguntarPorCambios(campana.titulo !== '' || campana.mensaje !== '')

  async function enviarPromocion(): Promise<void> {
    const respuesta = await enviar(campana)
    if (!respuesta) return
    const { datos, fallo } = respuesta
    if (fallo) {
      return avisar.error('No se pudo enviar', {
        descripcion: fallo.mensaje ?? 'Revisa la configuración de FCM.',
      })
    }
    const cuantos = datos.sent ?? 0
    avisar.exito('¡Promoción enviada!', {
      descripcion: `Se entregó a ${cuantos} dispositivo${cuantos === 1 ? '' : 's'}.`,
    })
    setCampana((actual) => ({ ...actual, titulo: '', mensaje: '' }))
    await Promise.all([dispositivos.cargar(), enviadas.cargar()])
  }

  return (
    <Layout>
      <PageHeader
        titulo="Campañas"
        icono={Megaphone}
        descripcion="Notificaciones push para la app de tus clientes."
      >
        <p className="inline-flex h-9 items-center gap-2 rounded-full border bg-card px-3.5 text-sm">
          <Smartphone aria-hidden className="size-4 text-muted-foreground" />
          <span>
            <span className="font-semibold tabular-nums">{dispositivos.datos ?? '—'}</span> dispositivos
          </span>
        </p>
      </PageHeader>
      <div className="grid grid-cols-1 items-start gap-4 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
        <Tarjeta className="grid gap-4">
          <h2 className="font-semibold">Nueva promoción</h2>
          {dispositivos.datos === 0 && (
            <p className="rounded-xl bg-warning/12 p-4 text-sm text-pretty">
              Hoy nadie la recibiría: llega a los clientes que tienen la app de tu restaurante en su teléfono,
              y todavía no hay ninguno.
            </p>
          )}
          <Campo etiqueta="Título">
            <Entrada
              value={campana.titulo}
              maxLength={TITULO_MAXIMO}
              disabled={enviando}
              placeholder="🍣 2x1 en rollos hoy"
              onChange={({ target }) => cambiar({ titulo: target.value })}
            />
          </Campo>
          <Campo etiqueta="Mensaje" ayuda={`${campana.mensaje.length}/${MENSAJE_MAXIMO}`}>
            <AreaTexto
              rows={3}
              value={campana.mensaje}
              maxLength={MENSAJE_MAXIMO}
              disabled={enviando}
              placeholder="Solo por hoy, pide 2 rollos y paga 1. ¡Ordena ya!"
              onChange={({ target }) => cambiar({ mensaje: target.value })}
            />
          </Campo>
          <Campo etiqueta="Destino">
            <Selector
              valor={campana.destino}
              opciones={DESTINOS}
              disabled={enviando}
              onCambio={(destino) => cambiar({ destino })}
            />
          </Campo>
          {campana.destino === 'branch' && (
            <Campo etiqueta="Sucursal">
              <Selector
                valor={campana.sucursal}
                opciones={branches.map(({ id, name }) => ({ valor: id, etiqueta: name }))}
                placeholder="Elige sucursal"
                disabled={enviando}
                onCambio={(sucursal) => cambiar({ sucursal })}
              />
            </Campo>
          )}
          <Campo etiqueta="Al tocar, abrir">
            <Selector
              valor={campana.pagina}
              opciones={PAGINAS}
              disabled={enviando}
              onCambio={(pagina) => cambiar({ pagina })}
            />
          </Campo>
          <Button
            size="lg"
            ocupado={enviando}
            disabled={!estaCompleta(campana)}
            onClick={() => void enviarPromocion()}
          >
            {!enviando && <Send aria-hidden />}
            {enviando ? 'Enviando…' : 'Enviar promoción'}
          </Button>
        </Tarjeta>
        <div className="grid grid-cols-1 gap-4">
          <Tarjeta className="grid gap-4">
            <h2 className="font-semibold">Vista previa</h2>
            <VistaPrevia titulo={campana.titulo} mensaje={campana.mensaje} />
          </Tarjeta>
          <Tarjeta className="grid gap-4">
            <h2 className="font-semibold">Últimas enviadas</h2>
            <UltimasEnviadas campanas={enviadas.datos} />
          </Tarjeta>
        </div>
      </div>
    </Layout>
  )
}
