#!/bin/sh
# A small game for the local service: colours that never come to rest, in a window of its own.
exec ffplay -loglevel quiet -noborder -an -x 360 -y 640 -window_title "弹幕泡泡" \
  -f lavfi "life=s=90x160:r=12:ratio=0.4:mold=40:life_color=#ffb060:death_color=#3060ff,scale=360:640:flags=neighbor"
