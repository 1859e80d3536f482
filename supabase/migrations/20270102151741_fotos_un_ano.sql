-- A visitor's browser asked every hour whether the menu's pictures were still the same. A new picture has a new name, so those
-- that are there already are kept for a year, as new ones are.
update storage.objects set metadata = metadata || '{"cacheControl": "max-age=31536000"}'
where bucket_id in ('product-images', 'menu-banners') and metadata ->> 'cacheControl' = 'max-age=3600'
  and name ~ '(-\d{13}|[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12})(\.\w+)?$';
