import type { PostgrestError } from '@supabase/supabase-js'
import { extensionDe } from '@/core/archivos/extensionDe.ts'
import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { enviarCambios } from '@/core/backend/filas.ts'
import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'
import { leerContactos } from '@/core/sesion/leerContactos.ts'

const CUBO = 'avatars'

export interface Perfil {
  readonly full_name: string
  readonly phone: string
  readonly bio: string
  readonly avatar_url: string
}

export const claveDePerfil = (usuario: string | undefined) => ['user-profile', usuario]

export async function leerPerfil(usuario: string): Promise<Perfil & { readonly email: string }> {
  const [{ data }, contactos] = await Promise.all([
    clienteBackend
      .from('profiles')
      .select('full_name, bio, avatar_url')
      .eq('user_id', usuario)
      .single()
      .throwOnError(),
    leerContactos(),
  ])
  const contacto = contactos.get(usuario)
  return {
    full_name: data.full_name ?? '',
    email: contacto?.email ?? '',
    phone: contacto?.phone ?? '',
    bio: data.bio ?? '',
    avatar_url: data.avatar_url ?? '',
  }
}

/**
 * Writes what differs in the person's own row from how it was read: an administrator may have corrected the number by which a
 * driver is called. No row reached is a failure: nothing was stored.
 */
export function guardarPerfil(
  usuario: string,
  leido: Perfil,
  perfil: Partial<Perfil>,
): Promise<PostgrestError | null> {
  return enviarCambios({ id: usuario, ...leido }, perfil, async (cambios) => {
    const { error } = await clienteBackend
      .from('profiles')
      .update({ ...cambios, updated_at: new Date().toISOString() })
      .eq('user_id', usuario)
      .select('user_id')
      .single()
    return error
  })
}

/**
 * Stores a photo under a name of its own, so that no cache shows the old one, and gives what to store about it. The message of
 * a failure is meant for the person.
 */
export async function subirFoto(usuario: string, archivo: File): Promise<string> {
  const ruta = rutaArchivoEmpresa(usuario, `avatar-${Date.now()}.${extensionDe(archivo.name)}`)
  try {
    await subirArchivo(CUBO, ruta, archivo, { upsert: true })
  } catch (cause) {
    throw new Error('No se pudo subir la imagen', { cause })
  }
  return referenciaDeArchivo(CUBO, ruta)
}
