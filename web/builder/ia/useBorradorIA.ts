import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react'
import { recuperarCopias } from '@/builder/guardado/copiaEnDisco.ts'
import { copiasDe, cuidarAlSalir } from '@/builder/guardado/cuidarAlSalir.ts'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import type { BorradorIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { claveDeCopia, claveDeCopias } from '@/builder/ia/borrador/copiaDeBorrador.ts'
import { textoErrorSitioIA } from '@/builder/ia/llamarSitioIA.ts'
import type { PasoIA } from '@/builder/ia/pasos/pasosSitioIA.ts'
import { EdicionIA, type RevisionSinGuardar } from '@/builder/ia/revision/EdicionIA.ts'
import { revisionDesdeResultado } from '@/builder/ia/revision/revisionDesdeResultado.ts'
import { mismosDatos } from '@/core/colecciones/cambios.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { leerContenidoEmpresa } from '@/core/sitio/contenidoGuardado.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { esObjeto } from '@/site/documento/DocumentoSitio.ts'
import { avisar } from '@/ui/avisos.tsx'

/** The restaurant's latest draft, where its owner stands with it, and its result while it is reviewed. */
export function useBorradorIA(api: ApiSitioIA) {
  const { company } = useTenant()
  const { content } = useContenidoEmpresa()
  const [paso, setPaso] = useState<PasoIA>('cargando')
  const [falla, setFalla] = useState('')
  const [borrador, setBorrador] = useState<BorradorIA | null>(null)
  const [edicion, setEdicion] = useState<EdicionIA | null>(null)
  /** The proposal that gives way once this draft, which has none yet, is generated. */
  const [anterior, setAnterior] = useState<BorradorIA | null>(null)
  /** Whether the public sees another design by now than the one that this draft has published. */
  const [reemplazado, setReemplazado] = useState(false)
  const abierta = useRef<EdicionIA | null>(null)
  const descuidar = useRef(() => {})
  const revisado = useSyncExternalStore(
    edicion?.suscribir ?? sinCambios,
    edicion?.leer ?? (() => null),
    () => null,
  )

  /** Takes a draft in place of the one before. A result that has just been made starts a `nueva` revision. */
  function tomar(tomado: BorradorIA | null, { nueva = false, sitio = content.sitio } = {}): void {
    descuidar.current()
    descuidar.current = () => {}
    // Their ways back lead into the review that ends here.
    for (const sobre of ['seccion-regenerada', 'version-ajena']) avisar.retirar(sobre)
    abierta.current = null
    if (tomado?.resultado) {
      const { revision: _, ...generado } = tomado.resultado
      const publicado = esObjeto(sitio) ? sitio : null
      const resultado = nueva ? generado : tomado.resultado
      const revision = revisionDesdeResultado(resultado, publicado)
      const tomada = new EdicionIA(api, tomado.id, resultado, revision)
      const clave = claveDeCopia(tomado.id, 'revision')
      // What other tabs have left comes the next times, and is somebody else's version then.
      const [copia = null] = copiasDe<RevisionSinGuardar>(clave)
      if (copia && !nueva) tomada.retomar(copia.sinGuardar)
      descuidar.current = cuidarAlSalir(clave, tomada, copia)
      abierta.current = tomada
    }
    setBorrador(tomado)
    setEdicion(abierta.current)
  }

  async function cargar(leer = api.ultimoBorrador): Promise<void> {
    setPaso('cargando')
    try {
      // What was designed by hand on the published site goes into a new one.
      const [ultimo, textos] = await Promise.all([
        leer(),
        company ? leerContenidoEmpresa(company.id) : content,
      ])
      if (ultimo) await recuperarCopias(claveDeCopias(ultimo.id))
      setAnterior(ultimo && !ultimo.resultado ? await api.propuestaAnterior(ultimo.id) : null)
      const propio = ultimo?.estado === 'publicado' && (await api.disenoPublicado(ultimo.id))
      setReemplazado(Boolean(propio) && !mismosDatos(propio, textos.sitio))
      tomar(ultimo, { sitio: textos.sitio })
      setPaso(pasoDe(ultimo))
    } catch (causa) {
      setFalla(await textoErrorSitioIA(causa))
      setPaso('falla')
    }
  }
  const alAbrir = useEffectEvent(() => cargar())
  useEffect(() => {
    void alAbrir()
    // However the screen goes away, what still waits is sent.
    return () => descuidar.current()
  }, [])

  const cambiarBorrador = (cambio: Partial<BorradorIA>) =>
    setBorrador((antes) => antes && { ...antes, ...cambio })

  function alPublicar(): void {
    cambiarBorrador({ estado: 'publicado' })
    setReemplazado(false)
  }

  return {
    paso,
    setPaso,
    falla,
    cargar,
    anterior,
    volverAlAnterior: () => cargar(async () => anterior && api.leerBorrador(anterior.id)),
    borrador,
    cambiarBorrador,
    tomar,
    edicion,
    revisado,
    reemplazado,
    /** Whether publishing this draft takes another design from the public. */
    pisaOtro: borrador?.estado !== 'publicado' && esObjeto(content.sitio),
    alPublicar,
  }
}

const sinCambios = () => () => {}

function pasoDe(borrador: BorradorIA | null): PasoIA {
  if (!borrador) return 'intro'
  const { estado, resultado } = borrador
  if (estado === 'publicado') return 'publicado'
  if (estado === 'listo' && resultado) return 'listo'
  return estado === 'generando' || estado === 'error' ? 'generar' : 'subir'
}
