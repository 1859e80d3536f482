/*
 * Signs the posted text, stores it in the bucket `avisos` and answers with what it then downloads,
 * so the reply shows the stored file rather than the input.
 */
import { createClient } from 'jsr:@supabase/supabase-js@2'
import { firmar } from '../_comun/firmar.ts'

const servicio = createClient(
  Deno.env.get('SUPABASE_URL') ?? '',
  Deno.env.get('SUPABASE_SERVICE_ROLE_KEY') ?? '',
)

Deno.serve(async (peticion) => {
  const { texto } = (await peticion.json()) as { texto: string }
  const archivo = await servicio.storage
    .from('avisos')
    .upload(`${texto}.txt`, firmar(texto), { upsert: true })
  const guardado = await servicio.storage.from('avisos').download(`${texto}.txt`)
  return Response.json({ error: archivo.error, texto: await guardado.data?.text() })
})
