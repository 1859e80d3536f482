import { type SubmitEvent, useEffect, useState } from 'react'
import { recuperarCopias } from '@/builder/guardado/copiaEnDisco.ts'
import { copiasDe } from '@/builder/guardado/cuidarAlSalir.ts'
import { useCopiaAlSalir } from '@/builder/guardado/useCopiaAlSalir.ts'
import {
  type CampoDe,
  type ParteConCampos,
  partesEnDisputa,
  ponerCampo,
} from '@/builder/textos/edicionTextos.ts'
import { conCambios } from '@/core/colecciones/cambios.ts'
import { type EdicionSinGuardar, useEdicion } from '@/core/colecciones/useEdicion.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { guardarContenidoEmpresa, leerContenidoEmpresa } from '@/core/sitio/contenidoGuardado.ts'
import { useRecargarContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { avisar } from '@/ui/avisos.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** A copy of the site's texts to edit, and the way to store it. */
export interface EdicionTextos {
  readonly textos: ContenidoEmpresa
  readonly ponerCampo: <Parte extends ParteConCampos>(
    parte: Parte,
    campo: CampoDe<Parte>,
    valor: unknown,
  ) => void
  readonly cambiar: (cambio: (textos: ContenidoEmpresa) => ContenidoEmpresa) => void
}

const claveSinGuardar = (empresa: string) => `tavrix-${empresa}-textos-sin-guardar`

/** Whether the form can begin: false until what a browser that died has left is there. */
export function useCopiaDeTextos(empresa: string | undefined): boolean {
  const [lista, setLista] = useState<string>()
  useEffect(() => {
    if (empresa) void recuperarCopias(claveSinGuardar(empresa)).then(() => setLista(empresa))
  }, [empresa])
  return lista !== undefined && lista === empresa
}

export function useTextosSitio(empresa: string, registro: ContenidoEmpresa) {
  const recargar = useRecargarContenidoEmpresa()
  const clave = claveSinGuardar(empresa)
  // What other tabs have left comes the next times: saved one after the other, none undoes the one before unasked.
  const [copia = null] = useState(() => copiasDe<EdicionSinGuardar<ContenidoEmpresa>>(clave))[0]
  const { editado, guardado, antes, hayCambios, editar, descartar, alGuardar } = useEdicion(
    registro,
    copia?.sinGuardar,
  )
  useCopiaAlSalir(clave, hayCambios ? { editado, antes } : null, copia)

  const [guardando, guardar] = useTarea(async (evento: SubmitEvent) => {
    evento.preventDefault()
    if (!hayCambios || guardando) return
    try {
      // The document is stored whole: sent as it was read first, it would undo what others have written since.
      const ahora = await leerContenidoEmpresa(empresa)
      const disputa = partesEnDisputa(ahora, editado, antes)
      if (disputa.length > 0 && !(await reemplazar(disputa))) return
      alGuardar(editado, await guardarContenidoEmpresa(conCambios(ahora, editado, antes), ahora))
      void recargar(empresa)
      avisar.exito('Contenido del sitio guardado')
    } catch (fallo) {
      avisar.error(mensajeDeError(fallo, 'No se pudo guardar'))
    }
  })

  const edicion: EdicionTextos = {
    textos: editado,
    ponerCampo: (parte, campo, valor) =>
      editar((actual) => ponerCampo(actual, guardado, parte, campo, valor)),
    cambiar: editar,
  }
  return { edicion, hayCambios, guardando, guardar, descartar }
}

const reemplazar = (lista: readonly string[]) =>
  confirmar({
    titulo: 'Alguien más cambió estos textos',
    texto:
      'Si guardas, los tuyos toman su lugar. Los suyos se ven ahora en tu sitio, por si quieres copiarlos antes.',
    lista,
    accion: 'Guardar los míos',
    regreso: 'Seguir aquí',
    destructiva: true,
  })
